#include "ui/toolkit/DashedBorder.h"

#include <cmath>
#include <numbers>

namespace tovrik {

namespace {

class DashPainter {
public:
    DashPainter(int width, int height, const DashedLine& look)
        : w(float(width)),
          h(float(height)),
          radius(std::min(look.radius, std::min(w, h) / 2 - 1)),
          across(w - 2 * radius),
          up(h - 2 * radius),
          corner(radius * std::numbers::pi_v<float> / 2),
          stroke(std::max(look.thickness / 2, 0.5f)) {
        const float whole = 2 * across + 2 * up + 4 * corner;
        const float count = std::max(std::nearbyint(whole / std::max(look.dash + look.gap, 1.0f)), 4.0f);
        period = whole / count;
        dash = period * look.dash / std::max(look.dash + look.gap, 0.001f);
    }

    float Reach() const { return std::max(radius, stroke + 1); }  // nothing is drawn further inside than this

    std::uint8_t AlphaAt(int x, int y) const {
        const Vec2 p{float(x) + 0.5f - w / 2, float(y) + 0.5f - h / 2};
        const Vec2 q{std::abs(p.x) - (w / 2 - radius), std::abs(p.y) - (h / 2 - radius)};
        const float distance =
            std::min(std::max(q.x, q.y), 0.0f) + std::hypot(std::max(q.x, 0.0f), std::max(q.y, 0.0f)) - radius;
        const float beside = std::abs(distance) - stroke;
        if (beside > 1) return 0;
        const float at = std::fmod(Along(p, q), period);
        if (at > dash) return 0;
        const float side = std::clamp(1 - beside, 0.0f, 1.0f), end = std::clamp(std::min(at, dash - at), 0.0f, 1.0f);
        return std::uint8_t(side * end * 255);
    }

private:
    // Along the outline, counter-clockwise from the middle of the right edge.
    float Along(Vec2 p, Vec2 q) const {
        if (q.x > 0 && q.y > 0) {
            const float part = std::atan2(q.y, q.x) / (std::numbers::pi_v<float> / 2);
            if (p.y >= 0) return up / 2 + (p.x >= 0 ? part * corner : corner + across + (1 - part) * corner);
            return up / 2 + (p.x < 0 ? 2 * corner + across + up + part * corner
                                     : 3 * corner + 2 * across + up + (1 - part) * corner);
        }
        if (q.x > q.y) {
            const float part = std::clamp((p.y + up / 2) / std::max(up, 0.001f), 0.0f, 1.0f);
            if (p.x < 0) return up / 2 + 2 * corner + across + (1 - part) * up;
            return p.y >= 0 ? p.y : up / 2 + 4 * corner + 2 * across + up + part * up;
        }
        const float part = std::clamp((p.x + across / 2) / std::max(across, 0.001f), 0.0f, 1.0f);
        return p.y >= 0 ? up / 2 + corner + (1 - part) * across : up / 2 + 3 * corner + across + up + part * across;
    }
    float w, h, radius, across, up, corner, stroke, period = 1, dash = 0;
};

}  // namespace

Pixels DashedBorder::Draw(int width, int height, const DashedLine& look) {
    Pixels pixels(width, height);
    for (std::size_t i = 0; i < pixels.rgba.size(); i += 4) std::fill_n(&pixels.rgba[i], 3, std::uint8_t(255));
    const DashPainter painter(width, height, look);
    const int reach = int(std::ceil(painter.Reach()));
    for (int y = 0; y < height; ++y) {
        const bool isEnd = y < reach || y >= height - reach;
        for (int x = 0; x < width; ++x) {
            if (!isEnd && x == reach) x = std::max(x, width - reach);  // over the empty middle
            if (x < width) pixels.At(x, y)[3] = painter.AlphaAt(x, y);
        }
    }
    return pixels;
}

void DashedBorder::Configure(const DashedLine& next) {
    look = next;
    drawn = {};
    if (IsEnabled() && node->IsActive()) Rebuild();
}

void DashedBorder::SetColor(Colour colour) {
    look.colour = colour;
    if (image) image->SetTint(colour);
}

void DashedBorder::Enabled() {
    node->rect->Edit()->ignoreLayout = true;
    On(node->rect->Resized, [this] { Rebuild(); });
    Rebuild();
}

void DashedBorder::Rebuild() {
    const Vec2 size = node->rect->Size();
    auto side = [](float length) { return std::clamp(int(std::nearbyint(length)), SmallestSide, MaxSide); };
    const Vec2 wanted{float(side(size.x)), float(side(size.y))};
    if (image && std::abs(drawn.x - wanted.x) < 2 && std::abs(drawn.y - wanted.y) < 2) {
        image->SetTint(look.colour);
        return;
    }
    if (!image) image = node->Find<Image>(In::Self, WithInactive);
    if (!image) image = node->Add<Image>(ImageSettings{});
    auto edit = image->Edit();
    const PictureSize pixels{int(wanted.x), int(wanted.y)};
    edit->picture = Pictures::Load(
        SharedPicture::FromDrawing(pixels, [pixels, look = look] { return Draw(pixels.width, pixels.height, look); }));
    edit->tint = look.colour;
    edit->catchesPointer = false;
    drawn = wanted;
}

}  // namespace tovrik
