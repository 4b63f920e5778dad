#include "Skeleton.h"

namespace tovrik {

static constexpr std::array<BoneInfo, BoneCount> Infos{
    {{"Root", Bone::None},      {"Hips", Bone::Root},    {"Spine", Bone::Hips},    {"Chest", Bone::Spine},
     {"Head", Bone::Chest},     {"EarL", Bone::Head},    {"EarR", Bone::Head},     {"Top", Bone::Head},
     {"Tail", Bone::Hips},      {"TailTip", Bone::Tail}, {"ArmL", Bone::Chest},    {"ForearmL", Bone::ArmL},
     {"HandL", Bone::ForearmL}, {"ArmR", Bone::Chest},   {"ForearmR", Bone::ArmR}, {"HandR", Bone::ForearmR},
     {"ThighL", Bone::Hips},    {"ShinL", Bone::ThighL}, {"FootL", Bone::ShinL},   {"ThighR", Bone::Hips},
     {"ShinR", Bone::ThighR},   {"FootR", Bone::ShinR}}};

const BoneInfo& GetBoneInfo(Bone bone) { return Infos[int(bone)]; }

Bone MirrorBone(Bone bone) {
    switch (bone) {
        case Bone::EarL: return Bone::EarR;
        case Bone::ArmL: return Bone::ArmR;
        case Bone::ForearmL: return Bone::ForearmR;
        case Bone::HandL: return Bone::HandR;
        case Bone::ThighL: return Bone::ThighR;
        case Bone::ShinL: return Bone::ShinR;
        case Bone::FootL: return Bone::FootR;
        default: return bone;
    }
}

int SideOf(Bone bone) {
    if (bone == Bone::None) return 0;
    const char last = GetBoneInfo(bone).name.back();
    return last == 'L' ? 1 : last == 'R' ? -1 : 0;
}

float ShareOfSide(Bone bone, float x) {
    constexpr float middle = 0.035f;  // here both count a little
    const int side = SideOf(bone);
    return side ? glm::smoothstep(-middle, middle, float(side) * x) : 1.0f;
}

glm::vec3 Skeleton::LocalPosition(Bone bone) const {
    const Bone parent = GetBoneInfo(bone).parent;
    return parent == Bone::None ? (*this)[bone] : (*this)[bone] - (*this)[parent];
}

glm::vec3 RestArmDirection() {
    const float angle = glm::radians(RestArmAngle);
    return {glm::cos(angle), -glm::sin(angle), 0.0f};
}

Skeleton BuildSkeleton(const BodyPlan& plan) {
    Skeleton skeleton;
    auto set = [&](Bone bone, glm::vec3 position) {
        skeleton.positions[int(bone)] = position;
        if (const Bone mirror = MirrorBone(bone); mirror != bone)
            skeleton.positions[int(mirror)] = position * glm::vec3(-1, 1, 1);
    };
    const glm::vec3 hips{0, plan.ankleHeight + plan.legLength, 0};
    const glm::vec3 neck = hips + glm::vec3(0, plan.torsoLength, 0);
    set(Bone::Hips, hips);
    set(Bone::Spine, glm::mix(hips, neck, 0.25f));
    set(Bone::Chest, glm::mix(hips, neck, 0.6f));
    set(Bone::Head, neck);
    set(Bone::EarL, neck + plan.earBase);
    set(Bone::Top, neck + plan.topBase);
    set(Bone::Tail, hips + plan.tailBase);
    set(Bone::TailTip, hips + plan.tailTip);

    const glm::vec3 shoulder = neck + glm::vec3(plan.shoulderWidth, -plan.shoulderDrop, 0);
    set(Bone::ArmL, shoulder);
    set(Bone::ForearmL, shoulder + RestArmDirection() * plan.armLength * 0.5f);
    set(Bone::HandL, shoulder + RestArmDirection() * plan.armLength);
    set(Bone::ThighL, {plan.hipWidth, hips.y, 0});
    set(Bone::ShinL, {plan.hipWidth, plan.ankleHeight + plan.legLength * 0.5f, 0});
    set(Bone::FootL, {plan.hipWidth, plan.ankleHeight, 0});
    return skeleton;
}

}  // namespace tovrik
