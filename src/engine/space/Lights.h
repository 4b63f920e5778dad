// What a place in space looks like beyond the things in it: lights, fog, and the colour behind everything.
#pragma once
#include "engine/interface/Geometry.h"
#include "engine/space/Listed.h"

namespace tovrik {

// Shines along its node's +Z, everywhere. Only the first enabled one counts; it casts the shadows.
class DirectionalLight final : public Listed<DirectionalLight> {
public:
    Colour colour;
    float intensity = 1;
    float shadowStrength = 0.8f;  // 0: none
};

// Shines from its node. The nearest ones to the camera count.
class PointLight final : public Listed<PointLight> {
public:
    static constexpr int Most = 4;  // that are drawn at a time
    Colour colour;
    float intensity = 1;
    float range = 5;  // metres: nothing is lit further away
};

// Only the first enabled one counts. Without one there is no fog, and black lies behind everything.
class Surroundings final : public Listed<Surroundings> {
public:
    static constexpr Colour UsualAmbient{0.70f, 0.60f, 0.80f, 1};  // shadows turn violet instead of grey

    Colour background{0, 0, 0, 1};
    Colour ambient = UsualAmbient;  // what reaches the side turned away from the light
    struct Fog {
        bool isOn = false;
        Colour colour{0.5f, 0.5f, 0.5f, 1};
        float start = 10, end = 50;  // metres from the camera: nothing yet, nothing else
    } fog;
};

}  // namespace tovrik
