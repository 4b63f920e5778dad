#include "engine/scene/Easing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace tovrik {

namespace {

// Each family is given by its "in" form; the others mirror it.
float In(Ease family, float t, float overshoot) {
    switch (family) {
        case Ease::InQuad: return t * t;
        case Ease::InCubic: return t * t * t;
        case Ease::InQuart: return t * t * t * t;
        case Ease::InSine: return 1 - std::cos(t * std::numbers::pi_v<float> / 2);
        case Ease::InBack: return t * t * ((overshoot + 1) * t - overshoot);
        default: return t;
    }
}

float Out(Ease family, float t, float overshoot) { return 1 - In(family, 1 - t, overshoot); }

float InOut(Ease family, float t, float overshoot) {
    return t < 0.5f ? In(family, t * 2, overshoot) / 2 : 0.5f + Out(family, t * 2 - 1, overshoot) / 2;
}

}  // namespace

float Eased(Ease ease, float t, float overshoot) {
    t = std::clamp(t, 0.0f, 1.0f);
    if (t == 0 || t == 1) return t;
    switch (ease) {
        case Ease::Linear: return t;
        case Ease::Smooth: return t * t * (3 - 2 * t);
        case Ease::InQuad:
        case Ease::InCubic:
        case Ease::InQuart:
        case Ease::InSine:
        case Ease::InBack: return In(ease, t, overshoot);
        case Ease::OutQuad: return Out(Ease::InQuad, t, 0);
        case Ease::OutCubic: return Out(Ease::InCubic, t, 0);
        case Ease::OutQuart: return Out(Ease::InQuart, t, 0);
        case Ease::OutSine: return Out(Ease::InSine, t, 0);
        case Ease::OutBack: return Out(Ease::InBack, t, overshoot);
        case Ease::InOutQuad: return InOut(Ease::InQuad, t, 0);
        case Ease::InOutCubic: return InOut(Ease::InCubic, t, 0);
        case Ease::InOutQuart: return InOut(Ease::InQuart, t, 0);
        case Ease::InOutSine: return InOut(Ease::InSine, t, 0);
        case Ease::InOutBack: return InOut(Ease::InBack, t, overshoot * 1.525f);  // as far past as the others
    }
    return t;
}

}  // namespace tovrik
