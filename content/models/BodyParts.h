#pragma once

#include "CharacterDesign.h"

namespace tovrik {

// Of garments, in metres. At the hems of thicker ones, shreds of the drawn outline would show.
inline constexpr float Cloth = 0.007f;

// The thickness of a body, in metres.
struct BodyShape {
    glm::vec3 hips{0.155f, 0.13f, 0.14f}, chest{0.118f, 0.12f, 0.115f};
    float thigh = 0.085f, shin = 0.078f;
    float shoulder = 0.068f, wrist = 0.06f;
    float hand = 0.085f;
    glm::vec3 shoe{0.10f, 0.085f, 0.15f};
};

// From neck to toes in one layer. Clothes are patches on it. Its soles are flat, so nothing is added after it.
void AddBody(Layer& layer, const Skeleton& skeleton, const BodyShape& shape);

// The parts of it, for those who wear a gown.
void AddLegs(Layer& layer, const Skeleton& skeleton, const BodyShape& shape);
void AddArms(Layer& layer, const Skeleton& skeleton, const BodyShape& shape);
void AddHands(Layer& layer, const Skeleton& skeleton, const BodyShape& shape);

// What lies between the wrists, for sleeves to keep and for gloves to carve.
Shape BetweenWrists(const Skeleton& skeleton, float beforeHand = 0.02f);

// Closes shorts between the legs, as wide as those, down to the hem.
Layer SeatOf(const Patch& shorts, const Skeleton& skeleton, float radius, float hem);

// A pointed lock of hair that lies on the head.
Layer LockOn(const Layer& head, uint32_t colour, glm::vec3 root, glm::vec3 tip, float width);

// A cone that is flat from front to back, for ears and flippers. It may pass from one bone to another.
Shape FlatCone(Bone bone, glm::vec3 start, glm::vec3 end, float startRadius, float endRadius, float flatness,
               Bone endBone = Bone::None);
// Moves a tube's points, whose fourth number is the radius.
std::vector<glm::vec4> From(glm::vec3 base, std::vector<glm::vec4> points);

}  // namespace tovrik
