/*
 * Builds bodies, garments and small extras out of rounded shapes placed at the joints of a
 * skeleton. Limbs are measured on the left bones and handed to AddPair, while the torso sits in
 * the middle and uses plain Add. AddBody calls the parts in turn and ends with the legs, because
 * AddLegs finishes by cutting the layer flat at height zero.
 */
#include "BodyParts.h"

namespace tovrik {

static void AddTorso(Layer& layer, const Skeleton& skeleton, const BodyShape& shape) {
    const glm::vec3 hips = skeleton[Bone::Hips], neck = skeleton[Bone::Head];
    const float length = neck.y - hips.y;
    // The heights are shares of the way from hips to neck, so the torso stretches with the
    // skeleton. With hips at 0.5 and neck at 1.0 the centres lie at 0.56, 0.71 and 0.87.
    layer.Add(Ellipsoid(Bone::Hips, hips + glm::vec3(0, length * 0.12f, 0), shape.hips, 0.1f));
    layer.Add(
        Ellipsoid(Bone::Spine, hips + glm::vec3(0, length * 0.42f, 0), glm::mix(shape.hips, shape.chest, 0.45f), 0.1f));
    layer.Add(Ellipsoid(Bone::Chest, hips + glm::vec3(0, length * 0.74f, 0), shape.chest, 0.1f));
}

void AddLegs(Layer& layer, const Skeleton& skeleton, const BodyShape& shape) {
    const glm::vec3 hip = skeleton[Bone::ThighL], knee = skeleton[Bone::ShinL], ankle = skeleton[Bone::FootL];
    // Both cones use this mean at the knee, so that thigh and shin meet without a step: 0.085 and
    // 0.078 give 0.0815.
    const float kneeRadius = (shape.thigh + shape.shin) / 2;
    layer.AddPair(RoundCone(Bone::ThighL, hip, knee, shape.thigh, kneeRadius, 0.05f));
    layer.AddPair(RoundCone(Bone::ShinL, knee, ankle, kneeRadius, shape.shin, 0.02f));
    // The centre lies lower than the shoe is high, so that the cut at zero leaves a flat sole. A
    // height of 0.085 puts the centre at 0.061, and 0.024 is cut away.
    const glm::vec3 shoe = shape.shoe, middle{ankle.x + 0.012f, shoe.y * 0.72f, ankle.z + shoe.z * 0.38f};
    layer.AddPair(Ellipsoid(Bone::FootL, middle, shoe, 0.04f, {0, 10, 0}));
    layer.AddPair(Ellipsoid(Bone::FootL, ankle + glm::vec3(0, -0.01f, 0),
                            glm::vec3(shoe.x * 0.92f, shoe.y, shoe.x * 0.92f), 0.04f));
    layer.CutBelow(0);
}

void AddArms(Layer& layer, const Skeleton& skeleton, const BodyShape& shape) {
    const glm::vec3 shoulder = skeleton[Bone::ArmL], elbow = skeleton[Bone::ForearmL], hand = skeleton[Bone::HandL];
    const float elbowRadius = (shape.shoulder + shape.wrist) / 2;
    layer.AddPair(RoundCone(Bone::ArmL, shoulder, elbow, shape.shoulder, elbowRadius, 0.045f));
    layer.AddPair(RoundCone(Bone::ForearmL, elbow, hand, elbowRadius, shape.wrist, 0.02f));
}

// A mitten: the palm, the fingers side by side, and a thumb towards the body.
void AddHands(Layer& layer, const Skeleton& skeleton, const BodyShape& shape) {
    const glm::vec3 hand = skeleton[Bone::HandL], along = RestArmDirection();
    // Offsets and radii below are multiples of this, so a larger hand keeps its proportions.
    const float r = shape.hand;
    layer.AddPair(Ellipsoid(Bone::HandL, hand + along * r * 0.55f, glm::vec3(0.90f, 0.80f, 0.94f) * r, 0.03f));
    layer.AddPair(Ellipsoid(Bone::HandL, hand + along * r * 1.10f, glm::vec3(0.80f, 0.72f, 0.84f) * r, 0.05f));
    layer.AddPair(RoundCone(Bone::HandL, hand + along * r * 0.40f + glm::vec3(0, -0.35f, 0.30f) * r,
                            hand + along * r * 0.95f + glm::vec3(0, -0.98f, 0.62f) * r, r * 0.42f, r * 0.36f, 0.03f));
}

void AddBody(Layer& layer, const Skeleton& skeleton, const BodyShape& shape) {
    AddTorso(layer, skeleton, shape);
    AddArms(layer, skeleton, shape);
    AddHands(layer, skeleton, shape);
    AddLegs(layer, skeleton, shape);
}

Shape BetweenWrists(const Skeleton& skeleton, float beforeHand) {
    return Slab({}, {1, 0, 0}, skeleton[Bone::HandL].x - beforeHand);
}

Layer SeatOf(const Patch& shorts, const Skeleton& skeleton, float radius, float hem) {
    Layer seat{.name = "Seat", .patches = {{.colour = shorts.colour, .thickness = shorts.thickness}}};
    seat.Add(RoundCone(Bone::None, skeleton[Bone::Hips], {0, hem, 0}, radius, radius));
    // The cloth is later pushed outwards by its thickness, so the cut sits that much higher: a hem
    // at 0.4 with cloth of 0.007 is cut at 0.407 and ends near 0.4.
    seat.CutBelow(hem + shorts.thickness);
    return seat;
}

Layer LockOn(const Layer& head, uint32_t colour, glm::vec3 root, glm::vec3 tip, float width) {
    Layer lock = CopyOf(head, "Lock", colour, 0.03f);
    // BuildFace drapes the face over the layers with this flag; a lock that kept it would lift the
    // painted face.
    lock.carriesFace = false;
    lock.Keep(RoundCone(Bone::Head, root, tip, width, 0.012f));
    return lock;
}

Shape FlatCone(Bone bone, glm::vec3 start, glm::vec3 end, float startRadius, float endRadius, float flatness,
               Bone endBone) {
    Shape shape = RoundCone(bone, start, end, startRadius, endRadius, 0.03f);
    shape.flatness = flatness;
    shape.endBone = endBone;
    return shape;
}

std::vector<glm::vec4> From(glm::vec3 base, std::vector<glm::vec4> points) {
    // The zero leaves the radius of each point as it is.
    for (glm::vec4& point : points) point += glm::vec4(base, 0);
    return points;
}

}  // namespace tovrik
