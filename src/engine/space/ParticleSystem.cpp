#include "engine/space/ParticleSystem.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Transform.h"
#include "engine/scene/World.h"
#include "engine/space/ThrownBody.h"

namespace tovrik {

ParticleSystem::ParticleSystem(const ParticleSettings& s) : settings(s), random(std::random_device()()) {}

void ParticleSystem::Enabled() {
    On(world->Animating, [this] { Advance(float(world->delta)); });
    if (settings.playsAtOnce) Play(true);
}

template <class F> void ParticleSystem::ForAll(bool alone, F act) {
    if (alone) return act(*this);
    for (ParticleSystem* system : node->FindAll<ParticleSystem>(In::Children, WithInactive)) act(*system);
}

void ParticleSystem::Play(bool alone) {
    ForAll(alone, [](ParticleSystem& system) {
        system.isEmitting = true;
        system.time = system.owed = 0;
        system.Emit(system.settings.burst);
    });
}

void ParticleSystem::Stop(bool alone) {
    ForAll(alone, [](ParticleSystem& system) { system.isEmitting = false; });
}

void ParticleSystem::StopAndClear(bool alone) {
    ForAll(alone, [](ParticleSystem& system) {
        system.isEmitting = false;
        system.particles.clear();
    });
}

bool ParticleSystem::IsAlive() const {
    const auto all = node->FindAll<ParticleSystem>(In::Children, WithInactive);
    return std::ranges::any_of(all, [](const auto* s) { return s->isEmitting || !s->particles.empty(); });
}

void ParticleSystem::Advance(float seconds) {
    const float kept = std::max(0.0f, 1 - settings.drag * seconds);
    for (Particle& particle : particles) {
        particle.age += seconds;
        particle.velocity.y -= settings.gravity * ThrownBody::Gravity * seconds;
        particle.velocity = particle.velocity * kept;
        particle.position += particle.velocity * seconds;
        particle.angle += particle.spin * seconds;
    }
    std::erase_if(particles, [](const Particle& p) { return p.age >= p.lifetime; });
    if (!isEmitting) return;

    time += seconds;
    owed += settings.rate * rateScale * seconds;
    const float whole = std::floor(owed);
    owed -= whole;
    Emit(int(std::min(whole, float(settings.most))));
    if (time < settings.duration) return;
    if (settings.loops) {
        time = 0;
        Emit(settings.burst);
    } else {
        isEmitting = false;
    }
}

void ParticleSystem::Emit(int count) {
    auto draw = [this](float least, float most) {
        return least + (most - least) * float(random() - random.min()) / float(random.max() - random.min());
    };
    const Frame3D place = settings.staysInWorld ? node->Transform().World() : Frame3D{};
    count = std::min(count, settings.most - int(particles.size()));
    for (int i = 0; i < count; ++i) {
        const float turn = draw(0, 360), away = draw(0, settings.spread);
        const Vec3 direction =
            Quaternion::About(Vec3::Forward, turn) * (Quaternion::About(Vec3::Right, away) * Vec3::Forward);
        const float angle = draw(0, 2 * std::numbers::pi_v<float>), out = settings.radius * std::sqrt(draw(0, 1));
        const Vec3 start{std::cos(angle) * out, std::sin(angle) * out, 0};
        particles.push_back(
            {.position = place.Out(start),
             .velocity = place.OutDirection(direction).Normalised() * draw(settings.speed.least, settings.speed.most),
             .lifetime = draw(settings.lifetime.least, settings.lifetime.most),
             .size = draw(settings.size.least, settings.size.most),
             .angle = settings.spin.least == settings.spin.most ? 0 : draw(0, 360),
             .spin = draw(settings.spin.least, settings.spin.most)});
    }
}

static float Mix(float from, float to, float part) { return from + (to - from) * part; }

float ParticleSystem::SizeOf(const Particle& p) const { return p.size * Mix(1, settings.endSize, p.age / p.lifetime); }

Colour ParticleSystem::ColourOf(const Particle& p) const {
    const float part = p.age / p.lifetime;
    const Colour &a = settings.colour, &b = settings.endColour;
    return {Mix(a.r, b.r, part), Mix(a.g, b.g, part), Mix(a.b, b.b, part), Mix(a.a, b.a, part)};
}

}  // namespace tovrik
