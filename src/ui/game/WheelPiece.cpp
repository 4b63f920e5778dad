#include "ui/game/WheelPiece.h"

#include <cmath>
#include <numbers>

#include "engine/interface/Effects.h"
#include "engine/interface/Image.h"
#include "ui/game/WheelShapes.h"

namespace tovrik {

// Where a shadow falls that is lit from there.
static Vec2 Away(float angle, float distance) {
    const float radians = angle * std::numbers::pi_v<float> / 180;
    return {-std::cos(radians) * distance, -std::sin(radians) * distance};
}

Rect* WheelPiece::Make(Parent parent, const std::string& name, float size, const Picture& drawn) const {
    const float side = size * std::max(scale, 0.01f);
    const Place at{.position = offset, .sizeDelta = {side, side}};
    if (pieceTemplate) {
        Node* made = pieceTemplate(parent);
        if (!made) return nullptr;
        made->name = name;
        if (made->rect) made->rect->Edit()->at = at;
        return made->rect;
    }
    auto* image = Add<Image>(parent, name,
                             {.picture = sprite.size.x > 0 ? sprite : drawn,
                              .tint = color,
                              .aspect = preserveAspect ? Aspect::Keep : Aspect::Free,
                              .catchesPointer = false},
                             {.at = at});
    if (shadowOffset != Vec2{}) image->Also<Shadow>({.colour = shadowColor, .offset = shadowOffset});
    if (glow)
        image->Also<Shadow>({.kind = ShadowKind::Soft,
                             .colour = glowColor,
                             .offset = Away(glowAngle, glowDistance),
                             .blur = glowSize,
                             .radius = side / 2,
                             .grow = glowSize * glowSpread});
    if (innerShadow)
        Add<Image>(image, "InnerShadow",
                   {.picture = WheelShapes::InnerShadow({.size = innerSize / (side / 2),
                                                         .spread = innerSpread,
                                                         .offset = Away(innerAngle, innerDistance / (side / 2))}),
                    .tint = innerColor,
                    .catchesPointer = false},
                   {.at = Fill()});
    return image->rect;
}

}  // namespace tovrik
