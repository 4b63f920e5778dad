// The menu's way to the leaderboard, while there is a season. Whoever holds a place reads it there.
#pragma once
#include "engine/interface/Widgets.h"

namespace tovrik {

class LeaderboardButton final : public Component {
public:
    explicit LeaderboardButton(Button* b) : button(b) {}

private:
    void Created() override;
    void Refresh() const;
    void AskRank() const;
    void ShowRank() const;
    Button* const button;
    Label* rank = nullptr;
};

}  // namespace tovrik
