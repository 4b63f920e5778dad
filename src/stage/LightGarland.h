// Bulbs of the decor that light up in turn, in one of seven patterns.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/interface/Geometry.h"
#include "engine/scene/Component.h"
#include "engine/scene/Geometry3D.h"

namespace tovrik {

class MeshRenderer;
struct Material;

enum class GarlandPattern : std::uint8_t {
    Steady = 0,
    AllTogether = 1,
    Chase = 2,
    PingPong = 3,
    Alternate = 4,
    Wave = 5,
    Twinkle = 6
};

struct LightGarlandSettings {
    std::string bulbNamePrefix = "ball";  // of the nodes that are bulbs, whatever the case
    Vec3 sortAxis = Vec3::Right;
    GarlandPattern pattern = GarlandPattern::Wave;
    float speed = 2, spread = 0.25f;
    float fadeSpeed = 8;     // a second; 0 or less: bulbs jump
    float cycleSeconds = 0;  // on each pattern of `cycle`; 0: it stays with one
    std::vector<GarlandPattern> cycle{GarlandPattern::Wave, GarlandPattern::Chase, GarlandPattern::AllTogether,
                                      GarlandPattern::Alternate, GarlandPattern::Twinkle};
    bool tintFromMaterial = true;
    Colour onColor{1, 0.85f, 0.45f, 1};
    float offBrightness = 0.18f, emissionBoost = 1.5f;
};

class LightGarland final : public Component {
public:
    explicit LightGarland(LightGarlandSettings s = {}) : settings(std::move(s)) {}

    GarlandPattern Pattern() const { return settings.pattern; }
    void SetPattern(GarlandPattern pattern) { settings.pattern = pattern; }

    // How bright one of so many bulbs is to be, from 0 to 1, `t` being the time that has passed times the speed.
    static float ValueOf(GarlandPattern pattern, int bulb, int count, float t, float spread);

private:
    void Enabled() override;
    void Disabled() override;
    void Frame() override;
    void Collect();

    struct Bulb {
        Ref<MeshRenderer> renderer;
        std::shared_ptr<Material> source;  // its own from before
        Colour lit;
        float level = 0;
        Colour painted;
        bool hasPainted = false;
    };
    void Paint(Bulb& bulb) const;

    LightGarlandSettings settings;
    std::vector<Bulb> bulbs;
    float clock = 0;
    std::size_t cursor = 0;
};

}  // namespace tovrik
