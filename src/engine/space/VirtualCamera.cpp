/*
 * Turns virtual cameras into the view of the real one. When the world films, the director has the
 * groups move to their middles, chooses a virtual camera, lets it look and puts the view on its
 * own node. The groups go first because a camera may follow or look at one of them. A change of
 * camera starts a blend from the view shown last.
 */
#include "engine/space/VirtualCamera.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Transform.h"
#include "engine/scene/World.h"
#include "engine/space/Camera.h"

namespace tovrik {

CameraView Blend(const CameraView& from, const CameraView& to, float part) {
    return {Lerp(from.position, to.position, part), Slerp(from.rotation, to.rotation, part),
            std::lerp(from.fieldOfView, to.fieldOfView, part)};
}

// The part of the way to go now, so that after `wanted` seconds about a twentieth is left, at any frame rate.
static float Approach(float seconds, float wanted) { return wanted > 0 ? 1 - std::exp(-3 * seconds / wanted) : 1; }

CameraView VirtualCamera::Look(float seconds) {
    tovrik::Transform& place = node->Transform();
    if (follow) {
        const tovrik::Transform& target = follow->Transform();
        const Vec3 offset = turnsWithTarget ? target.WorldRotation() * followOffset : followOffset;
        const float part = hasPast ? Approach(seconds, followSeconds) : 1;
        place.SetWorldPosition(Lerp(place.WorldPosition(), target.WorldPosition() + offset, part));
    }
    if (lookAt) {
        const Vec3 way = lookAt->Transform().WorldPosition() + lookOffset - place.WorldPosition();
        const float part = hasPast ? Approach(seconds, lookSeconds) : 1;
        // Within 0.0001 of the target there is no usable direction, so the rotation stays.
        if (way.LengthSquared() > 1e-8f)
            place.SetWorldRotation(Slerp(place.WorldRotation(), Quaternion::Looking(way), part));
    }
    hasPast = true;
    return {place.WorldPosition(), place.WorldRotation(), fieldOfView};
}

void CameraDirector::Enabled() {
    On(world->Filming, [this] { Film(float(world->delta)); });
}

static VirtualCamera* Choose() {
    VirtualCamera* best = nullptr;
    for (VirtualCamera* camera : VirtualCamera::AllEnabled())
        if (!best || camera->priority >= best->priority) best = camera;
    return best;
}

void CameraDirector::Film(float seconds) {
    for (TargetGroup* group : TargetGroup::AllEnabled()) group->Gather();
    VirtualCamera* chosen = Choose();
    if (!chosen) return;
    if (chosen != current) {
        current = chosen;
        from = seen;
        blendTime = 0;
    }
    // Nothing has been seen before the first call, so the blend counts as over and the view goes
    // straight to the goal.
    if (!std::exchange(hasPast, true)) blendTime = blendSeconds;
    blendTime += seconds;
    const CameraView goal = chosen->Look(seconds);
    const float part = blendSeconds > 0 ? std::clamp(blendTime / blendSeconds, 0.0f, 1.0f) : 1;
    // The curve is slow at both ends: a part of 0.25 becomes 0.0625 * 2.5, about 0.16, while 0.5
    // stays 0.5.
    seen = part < 1 ? Blend(from, goal, part * part * (3 - 2 * part)) : goal;

    node->Transform().SetWorldPosition(seen.position);
    node->Transform().SetWorldRotation(seen.rotation);
    if (Camera* camera = node->Find<Camera>()) camera->fieldOfView = seen.fieldOfView;
}

void TargetGroup::Gather() {
    Vec3 sum;
    float total = 0;
    for (const Member& member : members) {
        if (!member.node || member.weight <= 0) continue;
        sum += member.node->Transform().WorldPosition() * member.weight;
        total += member.weight;
    }
    // Weights 1 and 3 at x = 0 and x = 4 give 12 / 4 = 3.
    if (total > 0) node->Transform().SetWorldPosition(sum * (1 / total));
}

}  // namespace tovrik
