#include "BodyParts.h"

namespace tovrik {

void AddTorso(Layer& layer, const Skeleton& skeleton, glm::vec3 hipRadii, glm::vec3 chestRadii) {
    const glm::vec3 hips = skeleton[Bone::Hips], neck = skeleton[Bone::Head];
    const float length = neck.y - hips.y;
    layer.Add(Ellipsoid(Bone::Hips, hips + glm::vec3(0, length * 0.12f, 0), hipRadii, 0.1f));
    layer.Add(
        Ellipsoid(Bone::Spine, hips + glm::vec3(0, length * 0.42f, 0), glm::mix(hipRadii, chestRadii, 0.45f), 0.1f));
    layer.Add(Ellipsoid(Bone::Chest, hips + glm::vec3(0, length * 0.74f, 0), chestRadii, 0.1f));
}

void AddLegs(Layer& layer, const Skeleton& skeleton, float thighRadius, float shinRadius) {
    const glm::vec3 hip = skeleton[Bone::ThighL], knee = skeleton[Bone::ShinL], ankle = skeleton[Bone::FootL];
    layer.AddPair(RoundCone(Bone::ThighL, hip, knee, thighRadius, (thighRadius + shinRadius) / 2, 0.05f));
    layer.AddPair(RoundCone(Bone::ShinL, knee, ankle, (thighRadius + shinRadius) / 2, shinRadius, 0.02f));
}

void AddShoes(Layer& layer, const Skeleton& skeleton, glm::vec3 radii) {
    const glm::vec3 ankle = skeleton[Bone::FootL];
    const glm::vec3 middle{ankle.x + 0.012f, radii.y * 0.72f, ankle.z + radii.z * 0.38f};
    layer.AddPair(Ellipsoid(Bone::FootL, middle, radii, 0.05f, {0, 10, 0}));
    layer.AddPair(Ellipsoid(Bone::FootL, ankle + glm::vec3(0, -0.01f, 0),
                            glm::vec3(radii.x * 0.92f, radii.y, radii.x * 0.92f), 0.05f));
    layer.CutBelow(0);
}

void AddSleeves(Layer& layer, const Skeleton& skeleton, float shoulderRadius, float wristRadius, float coverage) {
    const glm::vec3 shoulder = skeleton[Bone::ArmL], elbow = skeleton[Bone::ForearmL], hand = skeleton[Bone::HandL];
    const float elbowRadius = (shoulderRadius + wristRadius) / 2;
    layer.AddPair(RoundCone(Bone::ArmL, shoulder, elbow, shoulderRadius, elbowRadius, 0.035f));
    if (coverage > 0.5f)
        layer.AddPair(
            RoundCone(Bone::ForearmL, elbow, glm::mix(elbow, hand, coverage * 2 - 1), elbowRadius, wristRadius, 0.02f));
}

void AddHands(Layer& layer, const Skeleton& skeleton, float radius, float wristRadius) {
    const glm::vec3 hand = skeleton[Bone::HandL], along = RestArmDirection();
    const glm::vec3 palm = hand + along * radius * 0.55f;
    layer.AddPair(RoundCone(Bone::HandL, hand - along * radius * 0.5f, palm, wristRadius, radius * 1.02f, 0.02f));
    layer.AddPair(Ellipsoid(Bone::HandL, palm + along * radius * 0.55f, glm::vec3(radius * 0.85f), 0.04f));
    const glm::vec3 thumb = palm + glm::vec3(0.1f, 0.40f, 0.60f) * radius;
    layer.AddPair(RoundCone(Bone::HandL, palm, thumb + glm::vec3(0.30f, 0.20f, 0.40f) * radius, radius * 0.5f,
                            radius * 0.42f, 0.045f));
}

Shape FlatCone(Bone bone, glm::vec3 start, glm::vec3 end, float startRadius, float endRadius, float flatness,
               Bone endBone) {
    Shape shape = RoundCone(bone, start, end, startRadius, endRadius, 0.03f);
    shape.flatness = flatness;
    shape.endBone = endBone;
    return shape;
}

std::vector<glm::vec4> From(glm::vec3 base, std::vector<glm::vec4> points) {
    for (glm::vec4& point : points) point += glm::vec4(base, 0);
    return points;
}

}  // namespace tovrik
