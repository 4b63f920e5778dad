#include "SkinWeights.h"

#include <algorithm>

namespace tovrik {

// Every shape pulls towards its bone, and the pull fades with the distance.
BoneShares GetBoneShares(const Piece& piece, glm::vec3 point) {
    constexpr float fade = 0.03f;
    struct Pull {
        const Shape* shape;
        float distance, share;
    };
    std::vector<Pull> pulls;
    float nearest = 1e3f;
    for (const Layer& layer : piece)
        for (const Shape& shape : layer.shapes) {
            const float share = ShareOfSide(shape.bone, point.x);
            if (shape.operation != Operation::Add || shape.bone == Bone::None || share == 0) continue;
            pulls.push_back({&shape, Distance(shape, point) - layer.thickness, share});
            nearest = std::min(nearest, pulls.back().distance);
        }
    BoneShares shares{};
    float sum = 0;
    for (const auto& [shape, distance, share] : pulls) {
        const float strength = std::exp((nearest - distance) / fade) * share;
        if (strength < 0.01f) continue;
        sum += strength;
        float passedOn = 0;
        if (shape->endBone != Bone::None) {
            const glm::vec3 axis = shape->end - shape->start;
            const float along = glm::clamp(glm::dot(point - shape->start, axis) / glm::dot(axis, axis), 0.0f, 1.0f);
            passedOn = glm::mix(shape->endBoneShares.x, shape->endBoneShares.y, along);
            shares[int(shape->endBone)] += strength * passedOn;
        }
        shares[int(shape->bone)] += strength * (1 - passedOn);
    }
    for (float& share : shares) share /= sum;
    return shares;
}

}  // namespace tovrik
