// The switch between an open and a private room. It shows a state and tells when the player flips it; what that means
// is up to whoever owns it.
#pragma once
#include "engine/interface/Widgets.h"
#include "ui/toolkit/Plate.h"

namespace tovrik {

class VisibilityToggle final : public Component {
public:
    static constexpr float DimmedAlpha = 0.45f;
    static VisibilityToggle* Create(Parent parent, const Place& at, float fontSize);

    Colour openColor = Rgb(0x4AB873), privateColor = Rgb(0x594D7A);
    Picture openSprite, privateSprite;

    bool IsPublic() const { return isPublic; }
    Event<bool> Changed;  // by the player's hand alone

    void SetWithoutNotify(bool isPublicNow);
    void SetInteractable(bool on);

private:
    void Created() override;
    void Bind();  // once, by whoever comes first
    void Flip();
    void Draw();

    Plate* background = nullptr;
    Label* label = nullptr;
    Image* stateIcon = nullptr;
    Button* button = nullptr;
    bool isPublic = true, bound = false;
};

}  // namespace tovrik
