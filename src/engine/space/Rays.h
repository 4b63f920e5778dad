// Rays, and what they hit: capsules on nodes.
#pragma once
#include <optional>

#include "engine/scene/Geometry3D.h"
#include "engine/space/Listed.h"

namespace tovrik {

struct Ray {
    Vec3 origin, direction = Vec3::Forward;  // of length 1
    Vec3 At(float distance) const { return origin + direction * distance; }
};

struct Capsule {  // all that is at most `radius` away from the line between two points
    Vec3 from, to;
    float radius = 0.5f;
};

// The distance along the ray; 0 when it starts inside.
std::optional<float> Hit(const Ray& ray, const Capsule& capsule);

// Makes its node something a ray can hit.
class CapsuleTarget final : public Listed<CapsuleTarget> {
public:
    explicit CapsuleTarget(const Capsule& c) : capsule(c) {}
    Capsule capsule;  // in the node's own space
    Capsule InWorld() const;
};

struct RayHit {
    CapsuleTarget* target = nullptr;
    float distance = 0;
};
std::optional<RayHit> FindHit(const Ray& ray, float farthest = 1000);  // the nearest enabled one

}  // namespace tovrik
