// ThrownBody: lets its node fly and fall. It passes through everything.
#pragma once
#include "engine/scene/Component.h"
#include "engine/scene/Geometry3D.h"

namespace tovrik {

class ThrownBody final : public Component {
public:
    static constexpr float Gravity = 9.81f;  // m/s²

    explicit ThrownBody(Vec3 firstVelocity = {}) : velocity(firstVelocity) {}
    Vec3 velocity;          // m/s, in the world
    bool isFrozen = false;  // stays where it is, and keeps its velocity

private:
    void Frame() override;
};

}  // namespace tovrik
