#pragma once

#include <array>
#include <cstdint>
#include <glm/glm.hpp>
#include <string_view>

namespace tovrik {

// All characters share these bones; only the rest positions follow the proportions of a body.
enum class Bone : int8_t {
    Root,
    Hips,
    Spine,
    Chest,
    Head,
    EarL,
    EarR,
    Top,
    Tail,
    TailTip,
    ArmL,
    ForearmL,
    HandL,
    ArmR,
    ForearmR,
    HandR,
    ThighL,
    ShinL,
    FootL,
    ThighR,
    ShinR,
    FootR,
    Count,
    None = -1
};
inline constexpr int BoneCount = int(Bone::Count);

struct BoneInfo {
    std::string_view name;
    Bone parent;
};
const BoneInfo& GetBoneInfo(Bone bone);
Bone MirrorBone(Bone bone);
// 1 for bones of the left side, -1 for the right side, 0 for the middle.
int SideOf(Bone bone);
// How much a bone counts there, from 0 to 1: nothing of one leg may hold on to the other.
float ShareOfSide(Bone bone, float x);

// The proportions of a body in metres. The characters look along +Z, their left side is +X.
struct BodyPlan {
    float ankleHeight = 0.09f;
    float legLength = 0.26f;              // from ankle to hip
    float hipWidth = 0.11f;               // from the middle to a leg
    float torsoLength = 0.34f;            // from hip to neck
    float shoulderWidth = 0.17f;          // from the middle to a shoulder
    float shoulderDrop = 0.08f;           // from neck down to the shoulders
    float armLength = 0.34f;              // from shoulder to hand
    float armDrop = 70.0f;                // degrees below the horizontal at which a hanging arm touches the body
    float armLift = 46.0f;                // degrees above the horizontal at which a raised arm touches the head
    float restingElbow = 0.0f;            // keeps the forearms bent forwards by at least this angle while the arms hang
    glm::vec3 earBase{0.2f, 0.5f, 0.0f};  // relative to the neck; the right ear is its mirror image
    glm::vec3 topBase{0.0f, 0.55f, 0.0f};   // relative to the neck; hats and hair swing here
    glm::vec3 tailBase{0.0f, 0.0f, -0.2f};  // relative to the hips
    glm::vec3 tailTip{0.0f, 0.1f, -0.4f};   // relative to the hips
};

// In the rest pose every bone has the world's axes, which keeps the clips simple.
struct Skeleton {
    std::array<glm::vec3, BoneCount> positions{};
    glm::vec3 operator[](Bone bone) const { return positions[int(bone)]; }
    glm::vec3 LocalPosition(Bone bone) const;
};
Skeleton BuildSkeleton(const BodyPlan& plan);

// The arms hang down by this angle in the rest pose; clips rely on it.
inline constexpr float RestArmAngle = 4.0f;
glm::vec3 RestArmDirection();

}  // namespace tovrik
