// UISparkleField: stars that twinkle all over its rect. Give it a canvas of its own.
#pragma once
#include <string>
#include <vector>

#include "engine/interface/Image.h"

namespace tovrik {

struct SparkleSettings {
    Picture sprite{};      // without one there are no stars
    std::string shader{};  // of the stars' images
    int count = 28;
    Vec2 sizeRange{24, 64}, lifetimeRange{0.7f, 1.6f}, restRange{0.1f, 1.2f};  // pixels, seconds, seconds
    Vec2 spinRange{20, 90};                                                    // degrees a second, either way
    float popShare = 0.3f;                                                     // of a twinkle, spent popping in
    std::vector<Colour> colors{Rgb(0xFFFFFF), Rgb(0xFFE68A), Rgb(0xFFB8E8)};
    float edgeMargin = 0.03f;  // in parts of the size
};

class UISparkleField final : public Component {
public:
    explicit UISparkleField(SparkleSettings s) : settings(std::move(s)) {}

private:
    struct Star {
        Image* image;
        double born = 0, life = 0, wakeAt = 0;  // life 0: asleep
        float spin = 0;
        Colour tint{};
    };
    void Enabled() override;
    void Frame() override;
    void Spawn(Star& star) const;
    void Sleep(Star& star, double seconds) const;
    const SparkleSettings settings;
    std::vector<Star> stars;
};

}  // namespace tovrik
