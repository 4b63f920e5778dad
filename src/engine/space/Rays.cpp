#include "engine/space/Rays.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Transform.h"

namespace tovrik {

static float DistanceToLine(Vec3 point, const Capsule& capsule) {
    const Vec3 way = capsule.to - capsule.from;
    const float length = way.LengthSquared();
    const float part = length > 0 ? std::clamp(Dot(point - capsule.from, way) / length, 0.0f, 1.0f) : 0;
    return (point - capsule.from - way * part).Length();
}

static std::optional<float> HitSphere(const Ray& ray, Vec3 centre, float radius) {
    const Vec3 from = ray.origin - centre;
    const float b = Dot(from, ray.direction), root = b * b - from.LengthSquared() + radius * radius;
    if (root < 0) return {};
    const float distance = -b - std::sqrt(root);
    return distance >= 0 ? std::optional(distance) : std::nullopt;
}

// The endless cylinder round the capsule's line, as far as it lies between the ends.
static std::optional<float> HitSide(const Ray& ray, const Capsule& capsule) {
    const Vec3 axis = (capsule.to - capsule.from).Normalised(), from = ray.origin - capsule.from;
    const Vec3 across = ray.direction - axis * Dot(ray.direction, axis), start = from - axis * Dot(from, axis);
    const float a = across.LengthSquared(), b = Dot(start, across);
    const float root = b * b - a * (start.LengthSquared() - capsule.radius * capsule.radius);
    if (a < 1e-12f || root < 0) return {};
    const float distance = (-b - std::sqrt(root)) / a;
    const float along = Dot(from + ray.direction * distance, axis);
    const bool isBetween = along >= 0 && along <= (capsule.to - capsule.from).Length();
    return distance >= 0 && isBetween ? std::optional(distance) : std::nullopt;
}

std::optional<float> Hit(const Ray& ray, const Capsule& capsule) {
    if (DistanceToLine(ray.origin, capsule) <= capsule.radius) return 0;
    std::optional<float> nearest;
    for (const auto& hit : {HitSide(ray, capsule), HitSphere(ray, capsule.from, capsule.radius),
                            HitSphere(ray, capsule.to, capsule.radius)})
        if (hit && (!nearest || *hit < *nearest)) nearest = hit;
    return nearest;
}

Capsule CapsuleTarget::InWorld() const {
    const tovrik::Transform& place = node->Transform();
    const Vec3 scale = place.WorldScale();
    return {place.World().Out(capsule.from), place.World().Out(capsule.to),
            capsule.radius * std::max({scale.x, scale.y, scale.z})};
}

std::optional<RayHit> FindHit(const Ray& ray, float farthest) {
    std::optional<RayHit> nearest;
    for (CapsuleTarget* target : CapsuleTarget::AllEnabled()) {
        const auto distance = Hit(ray, target->InWorld());
        if (distance && *distance <= (nearest ? nearest->distance : farthest)) nearest = RayHit{target, *distance};
    }
    return nearest;
}

}  // namespace tovrik
