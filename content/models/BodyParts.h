#pragma once

#include "CharacterDesign.h"

namespace tovrik {

// Parts that most characters share. Each one adds shapes to a layer.
void AddTorso(Layer& layer, const Skeleton& skeleton, glm::vec3 hipRadii, glm::vec3 chestRadii);
void AddLegs(Layer& layer, const Skeleton& skeleton, float thighRadius, float shinRadius);
// Shoes are cut flat at the floor, so they come last in their layer.
void AddShoes(Layer& layer, const Skeleton& skeleton, glm::vec3 radii);
// coverage 1 reaches the wrist, 0.5 the elbow.
void AddSleeves(Layer& layer, const Skeleton& skeleton, float shoulderRadius, float wristRadius, float coverage = 1.0f);
// Gloves need a wrist that is clearly wider than the sleeve, bare hands one that is clearly thinner;
// surfaces that nearly touch show a ragged border.
void AddHands(Layer& layer, const Skeleton& skeleton, float radius, float wristRadius);

// A cone that is flat from front to back, for ears and flippers. It may pass from one bone to another.
Shape FlatCone(Bone bone, glm::vec3 start, glm::vec3 end, float startRadius, float endRadius, float flatness,
               Bone endBone = Bone::None);
// Moves a tube's points, whose fourth number is the radius.
std::vector<glm::vec4> From(glm::vec3 base, std::vector<glm::vec4> points);

}  // namespace tovrik
