// The effect of an aura: rings of particles whose sources circle around a character. Read from a resource such as
// "Auras/Stars".
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/ColourField.h"
#include "engine/scene/Geometry3D.h"

namespace tovrik {

class Node;

struct AuraRing {
    float radius = 0.5f, height = 0;                // metres, from the effect's place
    int sources = 3;                                // evenly spread over the ring
    float turnSeconds = 3;                          // for once around; below 0: the other way; 0: they stand still
    float rate = 8;                                 // particles a second, from each source
    float lifetime = 1, speed = 0.3f, gravity = 0;  // seconds, upwards in m/s, parts of the earth's
    float spread = 15;                              // degrees from straight up at most
    float size = 0.08f, endSize = 0.3f;             // metres, and times that at the end
    float spin = 0;                                 // degrees a second at most, either way
    Colour colour;
    std::optional<Colour> endColour;  // fades out; none: as it began
    std::string picture;              // a resource's path; empty: a soft round spot
    bool shines = false;              // adds its light to what lies behind

    template <class F> void Fields(F& f) {
        f("radius", radius);
        f("height", height);
        f("sources", sources);
        f("turnSeconds", turnSeconds);
        f("rate", rate);
        f("lifetime", lifetime);
        f("speed", speed);
        f("gravity", gravity);
        f("spread", spread);
        f("size", size);
        f("endSize", endSize);
        f("spin", spin);
        f("colour", colour);
        f("endColour", endColour);
        f("picture", picture);
        f("shines", shines);
    }
};

struct AuraEffect {
    std::vector<AuraRing> rings;
    template <class F> void Fields(F& f) { f("rings", rings); }

    // A new child of the character, named after the effect, with a ParticleSystem for every source below it. It takes
    // over the character's layer. None when the effect is missing.
    static Node* Add(Node* character, const std::string& path, Vec3 offset);
};

}  // namespace tovrik
