// VirtualCamera: a place to look from. CameraDirector: moves the real camera to the virtual one that counts.
#pragma once
#include <vector>

#include "engine/scene/Geometry3D.h"
#include "engine/space/Listed.h"

namespace tovrik {

struct CameraView {
    Vec3 position;
    Quaternion rotation;
    float fieldOfView = 60;
};
CameraView Blend(const CameraView& from, const CameraView& to, float part);

// Without targets it looks from where its node is. A node with a TargetGroup stands for the group's middle.
class VirtualCamera final : public Listed<VirtualCamera> {
public:
    int priority = 10;  // of the enabled ones the highest counts, and of equal ones the latest enabled
    float fieldOfView = 60;

    Ref<Node> follow;
    Vec3 followOffset;             // from the target, along the world's axes
    bool turnsWithTarget = false;  // the offset goes along the target's axes instead
    float followSeconds = 0;       // it gets near the target's new place in about that time

    Ref<Node> lookAt;
    Vec3 lookOffset;  // from the target, along the world's axes
    float lookSeconds = 0;

    void ForgetPast() { hasPast = false; }  // the next view is right at once, however far the targets have jumped

    CameraView Look(float seconds);  // for the director: moves its node, too

private:
    bool hasPast = false;
};

// On the real camera's node.
class CameraDirector final : public Component {
public:
    float blendSeconds = 1;  // to another virtual camera, slowly at both ends; always from what is seen just now

    VirtualCamera* Current() const { return current; }

private:
    void Enabled() override;
    void Film(float seconds);
    Ref<VirtualCamera> current;
    CameraView from, seen;
    float blendTime = 1e9f;
    bool hasPast = false;
};

// The middle of several nodes, by weight. Its own node is kept there.
class TargetGroup final : public Listed<TargetGroup> {
public:
    struct Member {
        Ref<Node> node;
        float weight = 1;
    };
    std::vector<Member> members;
    void Gather();  // for the director; stays where it is without members
};

}  // namespace tovrik
