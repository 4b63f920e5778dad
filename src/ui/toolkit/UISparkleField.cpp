#include "ui/toolkit/UISparkleField.h"

#include "engine/base/SeededRandom.h"
#include "engine/scene/Easing.h"

namespace tovrik {

static float Within(Vec2 range) { return Chance::Range(range.x, range.y); }

void UISparkleField::Enabled() {
    while (settings.sprite.size.x > 0 && int(stars.size()) < settings.count) {
        auto* image = Add<Image>(
            node, "Star",
            {.picture = settings.sprite, .aspect = Aspect::Keep, .shader = settings.shader, .catchesPointer = false});
        stars.push_back({image});
    }
    for (Star& star : stars) Sleep(star, Chance::Range(0.0f, std::max(settings.restRange.y, 0.05f)));
}

void UISparkleField::Sleep(Star& star, double seconds) const {
    star.life = 0;
    star.wakeAt = world->realTime + seconds;
    star.image->SetEnabled(false);
}

void UISparkleField::Spawn(Star& star) const {
    star.born = world->realTime;
    star.life = Within(settings.lifetimeRange);
    star.spin = Within(settings.spinRange) * (Chance::Value() < 0.5f ? -1.0f : 1.0f);
    star.tint = settings.colors.empty() ? Colour{}
                                        : settings.colors[std::size_t(Chance::Range(0, int(settings.colors.size())))];
    const float inner = 1 - 2 * settings.edgeMargin, side = Within(settings.sizeRange);
    const Vec2 part{settings.edgeMargin + inner * Chance::Value() - 0.5f,
                    settings.edgeMargin + inner * Chance::Value() - 0.5f};
    star.image->rect->Edit()->at = {.position = node->rect->Size() * part, .sizeDelta = {side, side}, .scale = {0, 0}};
    star.image->SetEnabled(true);
}

void UISparkleField::Frame() {
    const double now = world->realTime;
    for (Star& star : stars) {
        if (star.life <= 0) {
            if (now >= star.wakeAt) Spawn(star);
            continue;
        }
        const auto t = float((now - star.born) / star.life);
        if (t >= 1) {
            Sleep(star, Within(settings.restRange));
            continue;
        }
        const float fading = (t - settings.popShare) / (1 - settings.popShare);
        const float size = t < settings.popShare ? Eased(Ease::OutBack, t / settings.popShare) : 1 - fading * fading;
        auto edit = star.image->rect->Edit();
        edit->at.scale = Vec2{1, 1} * std::max(size, 0.0f);
        edit->at.rotation = star.spin * float(now - star.born);
        Colour tint = star.tint;
        tint.a *= std::clamp(1.4f * size, 0.0f, 1.0f);
        star.image->SetTint(tint);
    }
}

}  // namespace tovrik
