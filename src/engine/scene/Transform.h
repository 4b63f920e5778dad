// Transform: where a node is in space, in metres, relative to its parent. node->Transform().SetPosition({0, 1, 0});
// What follows for the world is computed when it is asked for.
#pragma once
#include "engine/scene/Geometry3D.h"
#include "engine/scene/Node.h"

namespace tovrik {

class Transform {
public:
    Vec3 Position() const { return position; }
    Quaternion Rotation() const { return rotation; }
    Vec3 Scale() const { return scale; }
    void SetPosition(Vec3 p);
    void SetRotation(Quaternion r);
    void SetScale(Vec3 s);
    void SetScale(float all) { SetScale({all, all, all}); }

    Vec3 WorldPosition() const { return World().origin; }
    Quaternion WorldRotation() const;
    Vec3 WorldScale() const;  // the lengths of its axes
    void SetWorldPosition(Vec3 p);
    void SetWorldRotation(Quaternion r);
    void LookAt(Vec3 worldPoint, Vec3 up = Vec3::Up);

    Vec3 Right() const { return WorldRotation() * Vec3::Right; }
    Vec3 Up() const { return WorldRotation() * Vec3::Up; }
    Vec3 Forward() const { return WorldRotation() * Vec3::Forward; }

    const Frame3D& World() const;  // its own axes and origin in the world: World().Out(point), World().In(point)

private:
    friend class Node;
    explicit Transform(Node* n);
    const Transform* Above() const;
    void ParentChanged();
    void Outdate();

    Node* node;
    Vec3 position, scale = Vec3::One;
    Quaternion rotation;
    // A node with a Transform has parents with one, and below an outdated one all are outdated.
    mutable Frame3D toWorld;
    mutable Quaternion worldRotation;
    mutable bool isOutdated = true;
};

}  // namespace tovrik
