// WheelPiece: the looks of one part of the wheel of fortune.
#pragma once
#include <functional>
#include <string>

#include "engine/interface/Pictures.h"
#include "engine/interface/Rect.h"

namespace tovrik {

struct WheelPiece {
    Colour color{};
    std::function<Node*(Parent)> pieceTemplate{};  // makes what stands in its place
    Picture sprite{};                              // instead of the drawn one, when it has a size
    bool preserveAspect = true;
    float scale = 1;  // times the size that the wheel gives it; at least 0.01
    Vec2 offset{};

    Vec2 shadowOffset{};  // {0, 0}: no shadow
    Colour shadowColor = Rgb(0x000000, 0.35f);

    // Soft light around it, and a shadow that falls into it. Spreads are parts of the size; angles tell where the light
    // comes from: 90 is above.
    bool glow = false;
    Colour glowColor{};
    float glowSize = 28, glowSpread = 0.25f, glowDistance = 0, glowAngle = 90;
    bool innerShadow = false;
    Colour innerColor = Rgb(0x000000, 0.5f);
    float innerSize = 20, innerSpread = 0.15f, innerDistance = 5, innerAngle = 90;

    bool IsCustom() const { return pieceTemplate || sprite.size.x > 0; }

    // A new child of this name, `size` times the piece's scale on each side, in the middle of its parent.
    Rect* Make(Parent parent, const std::string& name, float size, const Picture& drawn) const;
};

}  // namespace tovrik
