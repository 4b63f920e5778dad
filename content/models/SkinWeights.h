#pragma once

#include "DistanceField.h"

namespace tovrik {

// How strongly every bone holds a point; together they are one.
using BoneShares = std::array<float, BoneCount>;
BoneShares GetBoneShares(const Piece& piece, glm::vec3 point);

}  // namespace tovrik
