// The white pictures that the wheel of fortune is made of, drawn once for the whole run.
#pragma once
#include "engine/interface/Pictures.h"

namespace tovrik::WheelShapes {

Picture Disc();
Picture Bulb();                 // with a halo
Picture Vignette(float reach);  // darkens a disc's edge, so far inwards in parts of its radius
// What falls into a disc from its edge, as if it lay deeper. All in parts of its radius.
struct InnerShadowShape {
    float size, spread;  // of the soft part, and how much of that is dark throughout
    Vec2 offset;
};
Picture InnerShadow(const InnerShadowShape& shape);
Picture Star();
Picture Pin();  // points down

void DrawAll(float vignetteReach);  // ahead of the moment in which the wheel appears

}  // namespace tovrik::WheelShapes
