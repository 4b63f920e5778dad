// The formulas of punch and shake: a factor for the amount, at `t` from 0 to 1 of the whole time. Both start and end at
// rest. Vibrations count swings to one side a second.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

#include "engine/scene/Easing.h"

namespace tovrik {

inline int SwingsIn(double seconds, int vibrations, int atLeast) {
    return std::max(atLeast, static_cast<int>(std::lround(seconds * vibrations)));
}

// Swings out to 1 and back past the middle, ever less. The way back is `elasticity` as far as the way out.
inline float PunchAt(float t, double seconds, int vibrations, float elasticity) {
    if (t <= 0 || t >= 1) return 0;
    int swings = SwingsIn(seconds, vibrations, 2);
    float position = t * static_cast<float>(swings);
    int swing = static_cast<int>(position);
    float size = 1 - static_cast<float>(swing) / static_cast<float>(swings);
    float side = swing % 2 == 0 ? 1 : -elasticity;
    return std::sin((position - static_cast<float>(swing)) * std::numbers::pi_v<float>) * size * side;
}

struct ShakeOffset {
    float x = 0, y = 0;
};

// First towards +x, then from one point to the next, each about opposite to the last and nearer to the middle.
// `randomness` is how many degrees a point may lie off that way; `seed` chooses one of many shakes.
inline ShakeOffset ShakeAt(float t, double seconds, int vibrations, float randomness, std::uint32_t seed) {
    if (t <= 0 || t >= 1) return {};
    int swings = SwingsIn(seconds, vibrations, 2);
    float position = t * static_cast<float>(swings);
    int last = static_cast<int>(position);

    auto chance = [&](int point) {  // -1 to 1
        std::uint32_t h = (seed + static_cast<std::uint32_t>(point) * 0x9E3779B9u) * 0x85EBCA6Bu;
        h = (h ^ (h >> 13)) * 0xC2B2AE35u;
        return static_cast<float>(h >> 8) / static_cast<float>(1 << 23) - 1;
    };
    float angle = chance(0) * randomness, lastAngle = angle;  // of point 1, the first away from the middle
    for (int point = 1; point <= last; ++point) {
        lastAngle = angle;
        angle += 180 + chance(point) * randomness;
    }
    auto at = [&](int point, float degrees) {
        if (point == 0 || point == swings) return ShakeOffset{};
        float size = 1 - static_cast<float>(point - 1) / static_cast<float>(swings);
        float radians = degrees * std::numbers::pi_v<float> / 180;
        return ShakeOffset{std::cos(radians) * size, std::sin(radians) * size};
    };
    ShakeOffset from = at(last, lastAngle), to = at(last + 1, angle);
    float way = Eased(Ease::Smooth, position - static_cast<float>(last));
    return {from.x + (to.x - from.x) * way, from.y + (to.y - from.y) * way};
}

}  // namespace tovrik
