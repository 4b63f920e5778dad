// Easings: how a change is spread over its time. Each takes 0 to 0 and 1 to 1.
#pragma once
#include <cstdint>

namespace tovrik {

enum class Ease : std::uint8_t {
    Linear,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InSine,
    OutSine,
    InOutSine,
    InBack,
    OutBack,
    InOutBack,  // these swing past the ends
    Smooth,     // 3t² - 2t³: scene transitions, blends of cameras
};

constexpr float UsualOvershoot = 1.70158f;  // about a tenth of the way

float Eased(Ease ease, float t, float overshoot = UsualOvershoot);  // t is kept from 0 to 1

}  // namespace tovrik
