// The switch "looking for teammates" of the desktop build: turned on, the game's community server tells that the player
// is looking for others. That needs a linked account. Phones never show it.
#pragma once
#include "engine/interface/Widgets.h"

namespace tovrik {

class SearchTeamToggle final : public Component {
public:
    static constexpr Colour OnTint{0.35f, 0.80f, 0.35f, 1}, OffTint{0.85f, 0.30f, 0.30f, 1};

    explicit SearchTeamToggle(Image* stateImage = nullptr) : stateImage(stateImage) {}
    Picture onSprite, offSprite;  // unset: the game's own
    float cooldownSeconds = 4;    // after a change, clicks do nothing for so long

    void Apply(bool on);

private:
    void Created() override;
    void Enabled() override;
    void Refresh();
    void OnClick();

    Ref<Image> stateImage;
    Button* button = nullptr;
    double nextAllowedClick = 0;  // real time
};

}  // namespace tovrik
