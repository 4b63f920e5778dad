// The white pictures that the wheel of fortune is made of, drawn once for the whole run.
#pragma once
#include "engine/interface/Pictures.h"

namespace tovrik::WheelShapes {

Picture Disc();
Picture Bulb();                 // with a halo
Picture Vignette(float reach);  // darkens a disc's edge, so far inwards in parts of its radius
Picture Star();
Picture Pin();  // points down

void DrawAll(float vignetteReach);  // ahead of the moment in which the wheel appears

}  // namespace tovrik::WheelShapes
