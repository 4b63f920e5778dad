// DashedBorder: a dashed, rounded outline round its rect. A worker draws it anew only when the size changes by two
// pixels or more; its colour is a tint.
#pragma once
#include "engine/interface/Image.h"

namespace tovrik {

struct DashedLine {
    Colour colour = Rgb(0xFFFFFF, 0.35f);
    float thickness = 2, dash = 12, gap = 8, radius = 16;  // in pixels
};

class DashedBorder final : public Component {
public:
    static constexpr int SmallestSide = 8, MaxSide = 1024;
    explicit DashedBorder(const DashedLine& look = {}) : look(look) {}
    void Configure(const DashedLine& next);
    Colour Color() const { return look.colour; }
    void SetColor(Colour colour);

    // White; the outline is in the alpha. A whole number of dashes fits round it.
    static Pixels Draw(int width, int height, const DashedLine& look);

private:
    void Enabled() override;
    void Rebuild();
    DashedLine look;
    Ref<Image> image;
    Vec2 drawn;
};

}  // namespace tovrik
