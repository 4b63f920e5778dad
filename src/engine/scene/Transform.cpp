#include "engine/scene/Transform.h"

namespace tovrik {

Transform::Transform(Node* n) : node(n) {
    if (node->parent) node->parent->Transform();
}

const Transform* Transform::Above() const { return node->parent ? node->parent->transform.get() : nullptr; }

void Transform::ParentChanged() {
    node->parent->Transform();
    Outdate();
}

void Transform::Outdate() {
    if (isOutdated) return;
    isOutdated = true;
    for (auto& child : node->children)
        if (child->transform) child->transform->Outdate();
}

const Frame3D& Transform::World() const {
    if (!isOutdated) return toWorld;
    const Transform* above = Above();
    Frame3D here = Frame3D::Of(position, rotation, scale);
    toWorld = above ? above->World().Nest(here) : here;
    worldRotation = above ? above->worldRotation * rotation : rotation;
    isOutdated = false;
    return toWorld;
}

Quaternion Transform::WorldRotation() const {
    World();
    return worldRotation;
}

Vec3 Transform::WorldScale() const {
    const Frame3D& w = World();
    return {w.x.Length(), w.y.Length(), w.z.Length()};
}

void Transform::SetPosition(Vec3 p) {
    if (p == position) return;
    position = p;
    Outdate();
}

void Transform::SetRotation(Quaternion r) {
    if (r == rotation) return;
    rotation = r.Normalised();
    Outdate();
}

void Transform::SetScale(Vec3 s) {
    if (s == scale) return;
    scale = s;
    Outdate();
}

void Transform::SetWorldPosition(Vec3 p) {
    const Transform* above = Above();
    SetPosition(above ? above->World().In(p) : p);
}

void Transform::SetWorldRotation(Quaternion r) {
    const Transform* above = Above();
    SetRotation(above ? above->WorldRotation().Inverse() * r : r);
}

void Transform::LookAt(Vec3 worldPoint, Vec3 up) {
    Vec3 way = worldPoint - WorldPosition();
    if (way.LengthSquared() > 0) SetWorldRotation(Quaternion::Looking(way, up));
}

}  // namespace tovrik
