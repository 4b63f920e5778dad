#pragma once

#include <glm/gtc/quaternion.hpp>
#include <glm/gtx/quaternion.hpp>
#include <string>
#include <vector>

#include "Skeleton.h"

namespace tovrik {

// All angles are in degrees. Pitch leans forward, turn looks to the left, roll tips to the right.
struct Angles {
    float pitch = 0, turn = 0, roll = 0;
};

struct ArmPose {
    float raise = -50;  // above or below the horizontal
    float swing = 0;    // forwards
    float elbow = 20;   // bends the forearm forwards
    float curl = -38;   // bends the forearm upwards, or towards the body
    float wrist = 0;
};

// Lengths of feet and hips are in leg lengths, so the same clip fits every body.
struct FootPose {
    float side = 0, lift = 0, forward = 0;  // from the place in the rest pose; side points outwards
    float pitch = 0;                        // above 0 the toes point down
};

struct Pose {
    float jump = 0;  // metres
    float turn = 0;
    float squash = 0;  // 0.1 is a tenth lower and a little wider
    float headSize = 1;
    float hipSide = 0, hipUp = -0.04f, hipForward = 0;
    Angles hips, chest, head;
    ArmPose armL, armR;
    FootPose footL, footR;
    float tail = 0;  // wags to the left
};
Pose Mirror(const Pose& pose);

struct Key {
    float time;
    Pose pose;
};

// Keys are joined by smooth curves. A loop ends with the pose it began with.
struct Clip {
    std::string name;
    std::vector<Key> keys;
    bool loops = false;
    float legLength = 0;  // above 0, other legs step as far in metres as these do, as well as they can
    float Duration() const { return keys.back().time; }
};
const std::vector<Clip>& GetClips();

struct BoneTransform {
    glm::vec3 translation{0};
    glm::quat rotation{1, 0, 0, 0};
    glm::vec3 scale{1};
};
using BonePose = std::array<BoneTransform, BoneCount>;

// The clip on one body, in equal steps: feet are planted by inverse kinematics, ears, hats and tails follow loosely.
inline constexpr int FramesPerSecond = 30;
std::vector<BonePose> BakeClip(const Clip& clip, const BodyPlan& plan);

}  // namespace tovrik
