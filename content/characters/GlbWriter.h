#pragma once

#include "CharacterMesh.h"
#include "Clips.h"
#include "FacePainter.h"

namespace tovrik {

struct BakedClip {
    std::string name;
    std::vector<BonePose> frames;
};

// Writes a glTF 2.0 binary with the skinned meshes "Body" and "Face", their materials and all clips.
void WriteGlb(const std::string& path, const std::string& name, const Skeleton& skeleton, const SkinnedMesh& body,
              const SkinnedMesh& face, const Picture& expressions, const std::vector<BakedClip>& clips);

}  // namespace tovrik
