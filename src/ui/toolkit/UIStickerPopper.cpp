#include "ui/toolkit/UIStickerPopper.h"

#include <cmath>
#include <numbers>

#include "engine/base/SeededRandom.h"
#include "engine/scene/Easing.h"

namespace tovrik {

static float Within(Vec2 range) { return Chance::Range(range.x, range.y); }

void UIStickerPopper::MakeStickers() {
    if (!stickers.empty()) return;
    for (Image* target : settings.targets) {
        if (!target) continue;
        target->Edit()->catchesPointer = false;
        target->Edit()->aspect = Aspect::Keep;
        const Place& at = target->rect->Get().at;
        stickers.push_back({.image = target,
                            .isPlaced = true,
                            .home = at.position,
                            .box = target->rect->Size(),
                            .tilt = std::remainder(at.rotation, 360.0f)});
    }
    if (!settings.targets.empty()) return;
    for (int i = 0; i < settings.count; ++i)
        stickers.push_back({.image = Add<Image>(node, "Sticker", {.aspect = Aspect::Keep, .catchesPointer = false})});
}

void UIStickerPopper::Restart() {
    MakeStickers();
    startedAt = world->realTime;
    std::vector<Picture> pool;
    std::vector<Vec2> used;
    for (Sticker& sticker : stickers) {
        if (!sticker.image) continue;
        if (pool.empty())
            std::ranges::copy_if(settings.sprites, std::back_inserter(pool),
                                 [](const Picture& p) { return p.size.x > 0; });
        sticker.image->SetEnabled(false);
        sticker.hasPicture = !pool.empty();
        if (pool.empty()) continue;
        const auto chosen = pool.begin() + Chance::Range(0, int(pool.size()));
        const Picture picture = std::move(*chosen);
        pool.erase(chosen);
        sticker.image->Edit()->picture = picture;

        const float aspect = picture.size.x / std::max(picture.size.y, 1.0f);
        Vec2 size;
        if (sticker.isPlaced) {
            size = {std::min(sticker.box.x, sticker.box.y * aspect), std::min(sticker.box.y, sticker.box.x / aspect)};
        } else {
            const float side = Within(settings.sizeRange);
            size = aspect >= 1 ? Vec2{side, side / aspect} : Vec2{side * aspect, side};
            sticker.spot = ChooseSpot(used);
            used.push_back(sticker.spot);
            sticker.tilt = Within({-settings.maxTilt, settings.maxTilt});
        }
        sticker.image->rect->SetSize(size);
        sticker.image->rect->Edit()->at.scale = {0, 0};
        sticker.appearAt = Within(settings.appearWindow);
        sticker.period = Within(settings.floatPeriodRange);
        sticker.phase = Chance::Value() * 2 * std::numbers::pi_v<float>;
        sticker.isShown = false;
    }
}

Vec2 UIStickerPopper::ChooseSpot(const std::vector<Vec2>& used) const {
    const Vec2 area = node->rect->Size();
    const float aspect = area.y > 1 ? area.x / area.y : 16.0f / 9;
    Vec2 best{0.5f, 0.5f};
    float farthest = -1;
    for (int attempt = 0; attempt < 30; ++attempt) {
        const Vec2 range{settings.edgeMargin, 1 - settings.edgeMargin}, spot{Within(range), Within(range)};
        if (std::ranges::any_of(settings.keepOut, [spot](const Box& box) {
                return spot.x >= box.min.x && spot.x < box.max.x && spot.y >= box.min.y && spot.y < box.max.y;
            }))
            continue;
        float nearest = 1e9f;
        for (const Vec2 other : used)
            nearest = std::min(nearest, std::hypot((spot.x - other.x) * aspect, spot.y - other.y));
        if (nearest >= settings.minSpacing) return spot;
        if (nearest > farthest) farthest = nearest, best = spot;
    }
    return best;
}

void UIStickerPopper::Frame() {
    constexpr float circle = 2 * std::numbers::pi_v<float>;
    for (Sticker& sticker : stickers) {
        const auto age = float(world->realTime - startedAt - sticker.appearAt);
        if (age < 0 || !sticker.image || !sticker.hasPicture) continue;
        if (!std::exchange(sticker.isShown, true)) sticker.image->SetEnabled(true);
        const float pop = settings.popSeconds > 0 ? std::min(age / float(settings.popSeconds), 1.0f) : 1;
        const float size = pop < 1 ? Eased(Ease::OutBack, pop) : 1;
        const float floating = std::sin(circle * age / sticker.period + sticker.phase);
        const float sway = std::sin(circle * age / (1.37f * sticker.period) + 0.7f * sticker.phase);
        const Vec2 home = sticker.isPlaced ? sticker.home : node->rect->Size() * (sticker.spot - Vec2{0.5f, 0.5f});
        auto edit = sticker.image->rect->Edit();
        edit->at.position = home + Vec2{0, pop * floating * settings.floatAmplitude};
        edit->at.scale = {size, size};
        edit->at.rotation = size * sticker.tilt + pop * sway * settings.swayDegrees;
    }
}

}  // namespace tovrik
