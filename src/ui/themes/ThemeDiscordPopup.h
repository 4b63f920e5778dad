// An invitation to the game's Discord, where those who make sound packs meet.
#pragma once
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class ThemeDiscordPopup final : public OverlayPanel<ThemeDiscordPopup> {
public:
    static constexpr int SortingOrder = 29700;
    ThemeDiscordPopup();
    using OverlayPanel::Show;

private:
    void Build() override;
};

}  // namespace tovrik
