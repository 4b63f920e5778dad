// Shows which character is about to be chosen: a bright, thick outline, and a little larger.
#pragma once
#include <vector>

#include "engine/interface/Geometry.h"
#include "engine/scene/Component.h"
#include "engine/scene/Tween.h"

namespace tovrik {

class MeshRenderer;

class PlayerHighlight final : public Component {
public:
    static constexpr const char* OutlinePassName = "Outline";

    Colour highlightColor = Rgb(0xFF5C8A);
    float widthFactor = 2.5f, widthWhenOff = 1.6f;  // of the outline; of one that has no width otherwise
    float highlightScale = 1.08f, scaleSeconds = 0.15f;

    void SetHighlighted(bool on);
    bool IsSupported() const { return !outlines.empty(); }  // a material can draw an outline

private:
    void Created() override;
    void Destroyed() override;

    struct IdleOutline {
        Ref<MeshRenderer> renderer;
        float width;
        Colour colour;
    };
    std::vector<IdleOutline> outlines;
    Vec3 idleScale = Vec3::One;
    Ref<Tween> scaling;
    bool isHighlighted = false;
};

}  // namespace tovrik
