#include "core/choices/AuraEffect.h"

#include <map>
#include <memory>

#include "core/choices/LoadCatalog.h"
#include "engine/base/Pixels.h"
#include "engine/scene/Transform.h"
#include "engine/scene/World.h"
#include "engine/space/ParticleSystem.h"

namespace tovrik {

namespace {

class Turning final : public Component {
public:
    explicit Turning(float secondsAround) : degreesPerSecond(360 / secondsAround) {}

private:
    void Frame() override {
        Transform& place = node->Transform();
        place.SetRotation(Quaternion::About(Vec3::Up, degreesPerSecond * static_cast<float>(world->delta)) *
                          place.Rotation());
    }
    float degreesPerSecond;
};

// Kept for good: there are few, and every character may wear one.
std::shared_ptr<const Pixels> LoadPixels(const std::string& path) {
    static std::map<std::string, std::shared_ptr<const Pixels>> loaded;
    if (path.empty()) return nullptr;
    const auto [entry, isNew] = loaded.try_emplace(path);
    if (isNew) {
        const auto file = Resources::Bytes(path, {".png"});
        if (auto pixels = file ? PictureCodec::Decode(*file) : std::nullopt)
            entry->second = std::make_shared<const Pixels>(*std::move(pixels));
    }
    return entry->second;
}

ParticleSettings SettingsOf(const AuraRing& ring) {
    Colour end = ring.endColour.value_or(ring.colour);
    end.a = 0;
    return {.rate = ring.rate,
            .lifetime = {ring.lifetime * 0.7f, ring.lifetime},
            .speed = {ring.speed * 0.7f, ring.speed},
            .spread = ring.spread,
            .radius = ring.size / 2,
            .gravity = ring.gravity,
            .size = {ring.size * 0.6f, ring.size},
            .endSize = ring.endSize,
            .spin = {-ring.spin, ring.spin},
            .colour = ring.colour,
            .endColour = end,
            .picture = LoadPixels(ring.picture),
            .shines = ring.shines};
}

}  // namespace

Node* AuraEffect::Add(Node* character, const std::string& path, Vec3 offset) {
    const auto effect = LoadCatalog<AuraEffect>(path);
    if (!effect) return nullptr;
    Node* aura = character->AddChild(path.substr(path.rfind('/') + 1));
    aura->Transform().SetPosition(offset);
    for (const AuraRing& ring : effect->rings) {
        Node* circle = aura->AddChild("Ring");
        circle->Transform().SetPosition({0, ring.height, 0});
        if (ring.turnSeconds != 0) circle->Add<Turning>(ring.turnSeconds);
        const ParticleSettings settings = SettingsOf(ring);
        for (int i = 0; i < ring.sources; ++i) {
            Node* source = circle->AddChild("Source");
            const Quaternion around =
                Quaternion::About(Vec3::Up, 360 * static_cast<float>(i) / static_cast<float>(ring.sources));
            source->Transform().SetPosition(around * Vec3{0, 0, ring.radius});
            source->Transform().SetRotation(Quaternion::Looking(Vec3::Up, Vec3::Forward));
            source->Add<ParticleSystem>(settings);
        }
    }
    return aura;
}

}  // namespace tovrik
