// White rounded boxes for cards of every size, tinted by their image.
#pragma once
#include <algorithm>

#include "engine/interface/Image.h"
#include "engine/interface/Shapes.h"

namespace tovrik {

struct RoundedSprite {
    static constexpr int Smallest = 2, Largest = 64;
    static Picture Get(int radius) { return Shapes::RoundedBox(std::clamp(radius, Smallest, Largest)); }
};

// Keeps the image on the same node rounded.
class RoundedBacking final : public Component {
public:
    explicit RoundedBacking(int radius = 20) : radius(radius) {}
    void Configure(int cornerRadius) {
        radius = cornerRadius;
        Apply();
    }

private:
    void Enabled() override { Apply(); }
    void Apply() {
        auto* image = node->Find<Image>(In::Self, WithInactive);
        if (!image) return;
        auto edit = image->Edit();
        edit->picture = RoundedSprite::Get(radius);
        edit->borderScale = 1;
    }
    int radius;
};

}  // namespace tovrik
