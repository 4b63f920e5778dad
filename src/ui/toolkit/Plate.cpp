#include "ui/toolkit/Plate.h"

#include "engine/interface/Image.h"
#include "engine/interface/Shapes.h"

namespace tovrik {

static Colour InShade(Colour c) {
    return {c.r * 0.66f + 0.05f, c.g * 0.62f, c.b * 0.68f + 0.05f, c.a};
}  // towards violet

static Box Grown(const Box& box, float by) { return {box.min - Vec2{by, by}, box.max + Vec2{by, by}}; }

static void Round(Painter& painter, const Box& box, float radius, Colour colour) {
    const float most = std::min(box.Size().x, box.Size().y) / 2;
    PaintSlices(painter, Shapes::RoundedBox(int(std::min(radius, most))), box, colour);
}

// Of a bubble: it bends to the left. On the bubble's right half it is turned round, towards whoever speaks there.
static Picture Tail(bool isOutline) {
    constexpr int side = 96;
    constexpr float grown = 8;  // of the outline's picture, in its pixels
    return Pictures::Shape(isOutline ? "BubbleTailOutline" : "BubbleTail", [=] {
        Pixels pixels(side, side);
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                const float down = 1 - (float(y) + 0.5f) / side;  // 0 above, 1 below
                const float middle = 58 - 40 * down * down, half = 26 * (1 - down * 1.05f);
                const float outside =
                    std::abs(float(x) + 0.5f - middle) - std::max(half, 0.0f) - (isOutline ? grown : 0);
                const float below = (down - 0.88f) * side - (isOutline ? grown : 0);
                const float alpha = std::clamp(0.5f - std::max(outside, below), 0.0f, 1.0f);
                std::uint8_t* pixel = pixels.At(x, y);
                std::fill_n(pixel, 3, std::uint8_t(255));
                pixel[3] = std::uint8_t(std::lround(alpha * 255));
            }
        return pixels;
    });
}

Box Plate::Body() const {
    Box box = rect->Bounds();
    box.max.y -= settings.lip * settings.sunk;
    return box;
}

void Plate::PaintBehind(Painter& painter) {
    const Box body = Body();
    if (settings.shadow > 0) {
        Box below = Grown(rect->Bounds(), settings.outline + 6);
        below.min.y -= settings.shadow;
        below.max.y -= settings.shadow;
        PaintSlices(painter, Shapes::SoftBox(int(settings.radius), 12), Grown(below, 6), Rgb(0x2A1030, 0.35f));
    }
    if (settings.outline > 0)
        Round(painter, Grown(body, settings.outline), settings.radius + settings.outline, Look::Ink);
    if (settings.tail > 0) {
        const float left = body.At({settings.tailAt, 0}).x - settings.tail / 2, top = body.min.y + 4;
        const Box tail{{left, top - settings.tail}, {left + settings.tail, top}};
        for (bool isOutline : {true, false}) {
            const Picture picture = Tail(isOutline);
            Box uv = picture.uv;
            if (settings.tailAt > 0.5f) std::swap(uv.min.x, uv.max.x);
            painter.Quad({.texture = picture.texture}, tail, uv, isOutline ? Look::Ink : settings.colour);
        }
    }
}

void Plate::Paint(Painter& painter) {
    const Box body = Body();
    Box face = body;
    if (settings.lip > 0) {
        Round(painter, body, settings.radius, InShade(settings.colour));
        face.min.y += settings.lip * (1 - settings.sunk);
    }
    Round(painter, face, settings.radius, settings.colour);
    if (!settings.shines) return;
    // The light along its upper edge, and the glint that all of the game's drawings have.
    const int radius = int(std::min({settings.radius, face.Size().x / 2, face.Size().y / 2}));
    PaintSlices(painter, Shapes::InnerShadow(radius, 1, 5), face, Rgb(0xFFFFFF, 0.45f));
    const float thick = std::clamp(face.Size().y * 0.07f, 4.0f, 8.0f), start = std::max(float(radius) * 0.62f, 12.0f);
    const Vec2 corner{face.min.x + start, face.max.y - std::max(thick * 2.2f, 10.0f)};
    if (face.Size().x < start * 2 + thick * 9) return;
    Round(painter, {{corner.x + thick * 1.8f, corner.y - thick}, {corner.x + thick * 6, corner.y}}, thick,
          Rgb(0xFFFFFF, 0.85f));
    Round(painter, {{corner.x, corner.y - thick}, {corner.x + thick, corner.y}}, thick, Rgb(0xFFFFFF, 0.85f));
}

}  // namespace tovrik
