// The interface's blurred background and the copy of the 3D picture cost time in every frame: they are drawn only while
// something asks for them. What the configuration switched off stays off.
#pragma once
#include <cstdint>

#include "engine/scene/Component.h"

namespace tovrik {

class RenderDemand {
public:
    enum class Kind : std::uint8_t { UiBlur = 0, OpaqueTexture = 1 };
    static void Request(Kind kind, bool on);  // adds or removes one request
    static void Install();                    // takes the present state as configured
    static void ResetStatics();

private:
    static void Apply();
    static void Restore();
    static inline bool blurOrigin = false, opaqueOrigin = false;
    static inline int blurCount = 0, opaqueCount = 0;
    static inline bool installed = false;
    static inline Subscription quitting;
};

// Asks while its node is active: put it on whatever shows a blurred background.
class RenderDemandSource final : public Component {
public:
    explicit RenderDemandSource(RenderDemand::Kind kind = RenderDemand::Kind::UiBlur) : kind(kind) {}
    const RenderDemand::Kind kind;

private:
    void Enabled() override { RenderDemand::Request(kind, true); }
    void Disabled() override { RenderDemand::Request(kind, false); }
};

}  // namespace tovrik
