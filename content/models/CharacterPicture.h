#pragma once

#include "CharacterMesh.h"
#include "Clips.h"
#include "FacePainter.h"

namespace tovrik {

// A character as it is drawn: its meshes, its painted faces, and the bones they hang on.
struct Sitter {
    const Skeleton& skeleton;
    const SkinnedMesh& body;
    const SkinnedMesh& face;
    const Picture& expressions;
};

struct Framing {
    glm::vec3 eye{0}, target{0};
    float fieldOfView = 20;  // degrees
    int size = 512;          // of the square picture, in pixels
};

// Shows all of a pose, seen from this direction.
Framing FrameWhole(const Sitter& sitter, const BonePose& pose, glm::vec3 direction, int size);
// Shows the head and shoulders, equally large for all but those whose ears or hats need more room.
Framing FrameHead(const Sitter& sitter, const BonePose& pose, int size);

// Draws a pose without a graphics card, shaded and outlined as on the stage, on a transparent ground.
Picture DrawCharacter(const Sitter& sitter, const BonePose& pose, std::string_view expression, const Framing& framing);

}  // namespace tovrik
