// The menu's way into the season pass: it tells the player's level, and how many rewards wait. Hidden while there is no
// season.
#pragma once
#include "engine/interface/Widgets.h"

namespace tovrik {

class SeasonPassButton final : public Component {
public:
    explicit SeasonPassButton(Button* b) : button(b) {}

private:
    void Created() override;
    void Refresh();
    Button* const button;
};

}  // namespace tovrik
