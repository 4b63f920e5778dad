// ParticleSystem: small pictures that fly out of its node, along its +Z, and fade.
#pragma once
#include <memory>
#include <random>
#include <vector>

#include "engine/base/Pixels.h"
#include "engine/interface/Geometry.h"
#include "engine/scene/Geometry3D.h"
#include "engine/space/Listed.h"

namespace tovrik {

struct Range {
    float least = 1, most = 1;
};

struct ParticleSettings {
    float rate = 10;  // a second
    int burst = 0;    // at once, whenever it begins
    float duration = 5;
    bool loops = true;  // begins again after `duration`
    bool playsAtOnce = true;
    int most = 500;  // alive at a time

    Range lifetime{1, 1};    // seconds
    Range speed{1, 1};       // m/s
    float spread = 25;       // degrees from +Z at most; 180: in all directions
    float radius = 0;        // metres from the node at most, at birth
    float gravity = 0;       // parts of the earth's
    float drag = 0;          // the part of its speed it loses in a second, about
    Range size{0.1f, 0.1f};  // metres
    float endSize = 1;       // times its first size, when it dies
    Range spin{0, 0};        // degrees a second
    Colour colour{}, endColour{1, 1, 1, 0};

    std::shared_ptr<const Pixels> picture{};  // none: a soft round spot
    bool shines = false;                      // adds to what lies behind it
    bool staysInWorld = true;                 // off: moves with the node even after its birth
};

struct Particle {
    Vec3 position, velocity;  // in the world, or seen from the node
    float age = 0, lifetime = 1, size = 0.1f, angle = 0, spin = 0;
};

class ParticleSystem final : public Listed<ParticleSystem> {
public:
    explicit ParticleSystem(const ParticleSettings& s = {});

    // All three go for the systems on child nodes, too, unless `alone`.
    void Play(bool alone = false);
    void Stop(bool alone = false);  // emits no more; what lives lives on
    void StopAndClear(bool alone = false);

    ParticleSettings settings;
    float rateScale = 1;

    bool IsEmitting() const { return isEmitting; }
    bool IsAlive() const;  // it or one on a child node emits or has particles left
    const std::vector<Particle>& Particles() const { return particles; }

    float SizeOf(const Particle& particle) const;
    Colour ColourOf(const Particle& particle) const;

private:
    void Enabled() override;
    void Advance(float seconds);
    void Emit(int count);
    template <class F> void ForAll(bool alone, F act);

    std::vector<Particle> particles;
    std::minstd_rand random;
    bool isEmitting = false;
    float time = 0, owed = 0;  // since it began; particles due, with their fraction
};

}  // namespace tovrik
