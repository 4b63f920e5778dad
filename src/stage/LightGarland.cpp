#include "stage/LightGarland.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/base/Text.h"
#include "engine/scene/Transform.h"
#include "engine/scene/Tween.h"
#include "engine/scene/World.h"
#include "engine/space/MeshRenderer.h"

namespace tovrik {

// ---- The patterns ----

static float Repeat(float t, float length) { return std::clamp(t - std::floor(t / length) * length, 0.0f, length); }

// From 0 to 1, always the same for a number.
static float HashOf(int value) {
    auto h = static_cast<std::int32_t>(static_cast<std::uint32_t>(value) * 73856093U);
    h ^= h >> 13;
    h = static_cast<std::int32_t>(static_cast<std::uint32_t>(h) * 19349663U & 0x7FFFFFFFU);
    return static_cast<float>(h) / 2147483648.0f;
}

float LightGarland::ValueOf(GarlandPattern pattern, int bulb, int count, float t, float spread) {
    constexpr float round = 2 * std::numbers::pi_v<float>;
    const auto isLit = [](bool lit) { return lit ? 1.0f : 0.0f; };
    const auto step = [t](int length) { return static_cast<int>(std::floor(Repeat(t, static_cast<float>(length)))); };
    switch (pattern) {
        case GarlandPattern::Steady: return 1;
        case GarlandPattern::AllTogether: return isLit(Repeat(t, 1) < 0.5f);
        case GarlandPattern::Chase: return isLit(step(count) == bulb);
        case GarlandPattern::PingPong: {
            const int length = std::max(1, 2 * count - 2), at = step(length);
            return isLit((at < count ? at : length - at) == bulb);
        }
        case GarlandPattern::Alternate: return isLit(step(2) == bulb % 2);
        case GarlandPattern::Wave: return 0.5f + 0.5f * std::sin(round * (t - spread * static_cast<float>(bulb)));
        case GarlandPattern::Twinkle:
            return isLit(std::sin(round * (HashOf(bulb) + (0.6f + 0.8f * HashOf(bulb + 977)) * t)) > 0);
    }
    return 0;
}

// ---- The bulbs ----

void LightGarland::Enabled() {
    if (bulbs.empty()) Collect();
    for (Bulb& bulb : bulbs) {
        bulb.level = 0;
        bulb.hasPainted = false;
        if (!bulb.renderer || !bulb.source) continue;
        Material& own = bulb.renderer->OwnMaterial();
        own.name = bulb.source->name + " (guirlande)";
        bulb.lit = settings.onColor;
        if (const auto* colour = bulb.source->values.Find("Colour"); colour && settings.tintFromMaterial)
            if (const auto* own = std::get_if<Colour>(colour)) bulb.lit = *own;
        if (own.values.Find("Glow")) own.values.Set("Glow", settings.emissionBoost);
    }
}

void LightGarland::Disabled() {
    for (const Bulb& bulb : bulbs)
        if (bulb.renderer && bulb.source) bulb.renderer->SetSharedMaterial(bulb.source);
}

void LightGarland::Collect() {
    const Vec3 axis = settings.sortAxis == Vec3{} ? Vec3::Right : settings.sortAxis.Normalised();
    struct Found {
        float along;
        MeshRenderer* renderer;
    };
    std::vector<Found> found;
    const std::string prefix = ToLower(settings.bulbNamePrefix);
    for (MeshRenderer* renderer : FindAll<MeshRenderer>(In::Children, WithInactive))
        if (ToLower(renderer->node->name).starts_with(prefix))
            found.push_back({Dot(node->Transform().World().In(renderer->WorldBounds().Centre()), axis), renderer});
    std::ranges::stable_sort(found, {}, &Found::along);
    for (const Found& bulb : found)
        bulbs.push_back({.renderer = bulb.renderer, .source = bulb.renderer->SharedMaterial()});
}

void LightGarland::Frame() {
    if (bulbs.empty()) return;
    clock += static_cast<float>(world->realDelta);
    if (settings.cycleSeconds > 0 && !settings.cycle.empty() && clock >= settings.cycleSeconds) {
        clock = 0;
        cursor = (cursor + 1) % settings.cycle.size();
        settings.pattern = settings.cycle[cursor];
    }
    const auto count = static_cast<int>(bulbs.size());
    const float step = settings.fadeSpeed > 0 ? static_cast<float>(world->realDelta) * settings.fadeSpeed : 1;
    for (int i = 0; i < count; ++i) {
        Bulb& bulb = bulbs[static_cast<std::size_t>(i)];
        const float target = ValueOf(settings.pattern, i, count, clock * settings.speed, settings.spread);
        bulb.level = std::clamp(target, bulb.level - step, bulb.level + step);
        Paint(bulb);
    }
}

void LightGarland::Paint(Bulb& bulb) const {
    if (!bulb.renderer || !bulb.source) return;
    const float bright = Blend(settings.offBrightness, 1, std::clamp(bulb.level, 0.0f, 1.0f));
    const Colour next{bulb.lit.r * bright, bulb.lit.g * bright, bulb.lit.b * bright, bulb.lit.a * bright};
    const Colour& last = bulb.painted;
    const float change = (next.r - last.r) * (next.r - last.r) + (next.g - last.g) * (next.g - last.g) +
                         (next.b - last.b) * (next.b - last.b) + (next.a - last.a) * (next.a - last.a);
    if (bulb.hasPainted && change < 1e-10f) return;
    bulb.hasPainted = true;
    bulb.painted = next;
    bulb.renderer->OwnMaterial().values.Set("Colour", Colour{next.r, next.g, next.b, bulb.lit.a});
}

}  // namespace tovrik
