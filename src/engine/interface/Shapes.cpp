#include "engine/interface/Shapes.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace tovrik {

// Of a point from the edge of a rounded box about the origin; negative inside.
static float Distance(Vec2 point, Vec2 half, float radius) {
    const float x = std::abs(point.x) - half.x + radius, y = std::abs(point.y) - half.y + radius;
    return (x > 0 && y > 0 ? std::sqrt(x * x + y * y) : std::max(x, y)) - radius;
}

static float Covered(float distance) { return std::clamp(0.5f - distance, 0.0f, 1.0f); }
static float Soft(float distance, int blur) {
    float part = std::clamp(0.5f - distance / (2 * float(std::max(blur, 1))), 0.0f, 1.0f);
    return part * part * (3 - 2 * part);
}

enum class Kind : std::uint8_t { RoundedBox, Frame, SoftBox, InnerShadow };

// Which shape it is, in one number: plates ask for theirs whenever they are painted.
static std::uint64_t Key(Kind kind, int radius, int second = 0, int drop = 0) {
    return std::uint64_t(kind) << 48 | std::uint64_t(std::uint16_t(radius)) << 32 |
           std::uint64_t(std::uint16_t(second)) << 16 | std::uint16_t(drop);
}

// A square picture of two borders and two pixels between them, which nine-slices stretch. Its right half mirrors the
// left one, and its upper half the lower one unless the shape `hangs`.
template <class F> static Picture Draw(std::uint64_t key, int border, F alphaAt, bool hangs = false) {
    static std::unordered_map<std::uint64_t, Picture> shapes;
    const auto [known, isNew] = shapes.try_emplace(key);
    if (!isNew) return known->second;
    const auto draw = [&] {
        const int side = 2 * border + 2;
        const auto middle = float(border + 1);
        Pixels pixels(side, side);
        for (int y = 0; y < (hangs ? side : side / 2); ++y) {
            std::uint8_t* const row = pixels.At(0, y);
            for (int x = 0; x < side / 2; ++x) {
                const float alpha = alphaAt(Vec2{float(x) + 0.5f - middle, float(y) + 0.5f - middle}, middle);
                const std::uint8_t pixel[4] = {255, 255, 255, std::uint8_t(alpha * 255)};
                std::copy_n(pixel, 4, row + std::ptrdiff_t(x) * 4);
                std::copy_n(pixel, 4, row + std::ptrdiff_t(side - 1 - x) * 4);
            }
            if (!hangs) std::copy_n(row, side * 4, pixels.At(0, side - 1 - y));
        }
        return pixels;
    };
    return known->second = Pictures::Shape("Shape " + std::to_string(key), draw, float(border));
}

static int Limited(int pixels) { return std::clamp(pixels, 0, 256); }

Picture Shapes::RoundedBox(int radius) {
    radius = Limited(radius);
    return Draw(Key(Kind::RoundedBox, radius), radius,
                [&](Vec2 p, float half) { return Covered(Distance(p, {half, half}, float(radius))); });
}

Picture Shapes::Frame(int radius, int thickness) {
    radius = Limited(radius);
    thickness = std::max(Limited(thickness), 1);
    return Draw(Key(Kind::Frame, radius, thickness), std::max(radius, thickness), [&](Vec2 p, float half) {
        float distance = Distance(p, {half, half}, float(radius));
        return Covered(distance) - Covered(distance + float(thickness));
    });
}

Picture Shapes::SoftBox(int radius, int blur) {
    radius = Limited(radius);
    blur = Limited(blur);
    return Draw(Key(Kind::SoftBox, radius, blur), blur + std::max(radius, blur), [&](Vec2 p, float half) {
        float inner = half - float(blur);
        return Soft(Distance(p, {inner, inner}, float(std::max(radius, blur / 2))), blur);
    });
}

Picture Shapes::InnerShadow(int radius, int blur, int drop) {
    radius = Limited(radius);
    blur = Limited(blur);
    drop = std::clamp(drop, -256, 256);
    return Draw(
        Key(Kind::InnerShadow, radius, blur, drop), std::max(radius, 2 * blur) + std::abs(drop),
        [&](Vec2 p, float half) {
            float hole = Distance(p + Vec2{0, float(drop)}, {half, half}, float(radius));
            return Covered(Distance(p, {half, half}, float(radius))) * (1 - Soft(hole + float(blur), blur));
        },
        drop != 0);
}

}  // namespace tovrik
