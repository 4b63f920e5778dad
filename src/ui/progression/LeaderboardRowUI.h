// One line of a leaderboard: the place, the player and their wins. Pressed, it opens what it is given.
#pragma once
#include <functional>
#include <string>

#include "backend/Leaderboard.h"
#include "engine/interface/Widgets.h"

namespace tovrik {

class LeaderboardRowUI final : public Component {
public:
    static constexpr float Height = 64;
    static constexpr int LastRank = 10'000;  // places beyond it aren't told apart

    static LeaderboardRowUI* AddTo(Parent parent, const std::string& name, const RectSettings& where = {});
    // Without `open` it can't be pressed.
    void Bind(const Leaderboard::Entry& entry, bool isMe, std::function<void()> open);
    static std::string RankText(int rank);

private:
    void Created() override;
    Image *background = nullptr, *flag = nullptr, *arrow = nullptr;
    Label *rank = nullptr, *name = nullptr, *wins = nullptr;
    Button* button = nullptr;
};

}  // namespace tovrik
