// The menu's way to the Halloween offer: there while it can be bought, with the time that is left.
#pragma once
#include "engine/interface/Widgets.h"

namespace tovrik {

class HalloweenOfferButton final : public Component {
public:
    // What lies around the timer is hidden for an offer without an end.
    HalloweenOfferButton(Button* button, Label* timer) : button(button), timerLabel(timer) {}

private:
    void Created() override;
    void Frame() override;
    void Refresh();
    void PaintTimer() const;

    Button* const button;
    Label* const timerLabel;
    double tick = 0;
    bool catalogAsked = false;
};

}  // namespace tovrik
