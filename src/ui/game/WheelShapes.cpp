#include "ui/game/WheelShapes.h"

#include <array>
#include <cmath>
#include <numbers>
#include <span>

#include "engine/base/Format.h"
#include "engine/base/Numbers.h"

namespace tovrik::WheelShapes {

namespace {

float Clamp01(float value) { return std::clamp(value, 0.0f, 1.0f); }

// `alphaAt` is asked for the middle of each pixel, from -1 to 1 both ways, and told how large a pixel is.
template <class F> Pixels Draw(int side, F alphaAt) {
    Pixels pixels(side, side);
    const float half = static_cast<float>(side) / 2, pixel = 1 / half;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const Vec2 at{(static_cast<float>(x) + 0.5f - half) / half, (static_cast<float>(y) + 0.5f - half) / half};
            std::uint8_t* to = pixels.At(x, y);
            to[0] = to[1] = to[2] = 255;
            to[3] = static_cast<std::uint8_t>(255 * Clamp01(alphaAt(at, pixel)));
        }
    return pixels;
}

float Length(Vec2 v) { return std::sqrt(v.x * v.x + v.y * v.y); }

// The part of a pixel that lies inside a shape.
template <class F> float Coverage(Vec2 at, float pixel, F isInside) {
    const float quarter = pixel / 4;
    int inside = 0;
    for (const float x : {-quarter, quarter})
        for (const float y : {-quarter, quarter}) inside += isInside(at + Vec2{x, y});
    return static_cast<float>(inside) / 4;
}

bool IsInPolygon(Vec2 p, std::span<const Vec2> corners) {
    bool isInside = false;
    for (std::size_t i = 0, last = corners.size() - 1; i < corners.size(); last = i++) {
        const Vec2 a = corners[i], b = corners[last];
        if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) isInside = !isInside;
    }
    return isInside;
}

}  // namespace

Picture Disc() {
    return Pictures::Shape("WheelDisc",
                           [] { return Draw(256, [](Vec2 at, float pixel) { return (1 - Length(at)) / pixel; }); });
}

Picture Bulb() {
    return Pictures::Shape("WheelBulb", [] {
        return Draw(128, [](Vec2 at, float pixel) {
            const float radius = Length(at), fade = Clamp01(1 - radius);
            return std::max(Clamp01((0.58f - radius) / pixel), 0.55f * fade * fade);
        });
    });
}

Picture Vignette(float reach) {
    const int percent = RoundToInt(Clamp01(reach) * 100);
    return Pictures::Shape("WheelVignette_" + std::to_string(percent), [percent] {
        const float inner = 1 - std::max(static_cast<float>(percent) / 100, 0.01f);
        return Draw(256, [inner](Vec2 at, float pixel) {
            const float radius = Length(at), depth = Clamp01((radius - inner) / (1 - inner));
            return depth * depth * Clamp01((1 - radius) / pixel);
        });
    });
}

Picture InnerShadow(const InnerShadowShape& shape) {
    const int size = RoundToInt(shape.size * 100), spread = RoundToInt(shape.spread * 100);
    const int x = RoundToInt(shape.offset.x * 100), y = RoundToInt(shape.offset.y * 100);
    return Pictures::Shape(Format("WheelInnerShadow_{0}_{1}_{2}_{3}", size, spread, x, y), [=] {
        const float width = static_cast<float>(std::max(size, 1)) / 100, full = static_cast<float>(spread) / 100;
        const Vec2 offset{static_cast<float>(x) / 100, static_cast<float>(y) / 100};
        return Draw(256, [=](Vec2 at, float pixel) {
            const float depth = (Length(at - offset) - (1 - width)) / (width * std::max(1 - full, 0.01f));
            return Clamp01(depth) * Clamp01((1 - Length(at)) / pixel);
        });
    });
}

Picture Star() {
    return Pictures::Shape("WheelStar", [] {
        std::array<Vec2, 10> corners;
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const float angle = (90 + 36 * static_cast<float>(i)) * std::numbers::pi_v<float> / 180;
            corners[i] = Vec2{std::cos(angle), std::sin(angle)} * (i % 2 == 0 ? 0.95f : 0.44f);
        }
        return Draw(128, [&](Vec2 at, float pixel) {
            return Coverage(at, pixel, [&](Vec2 p) { return IsInPolygon(p, corners); });
        });
    });
}

Picture Pin() {
    return Pictures::Shape("WheelPin", [] {
        constexpr std::array<Vec2, 3> spike{Vec2{-0.42f, 0.34f}, {0.42f, 0.34f}, {0, -0.98f}};
        return Draw(128, [&](Vec2 at, float pixel) {
            return Coverage(at, pixel, [&](Vec2 p) {
                const float up = p.y - 0.42f;
                return p.x * p.x + up * up <= 0.3136f || IsInPolygon(p, spike);
            });
        });
    });
}

void DrawAll(float vignetteReach) {
    Disc();
    Bulb();
    Vignette(vignetteReach);
    Star();
    Pin();
}

}  // namespace tovrik::WheelShapes
