#pragma once

#include "CharacterMesh.h"
#include "Clips.h"
#include "FacePainter.h"

namespace tovrik {

struct BakedClip {
    std::string name;
    std::vector<BonePose> frames;
    bool loops = false;
};

void SavePng(const Picture& picture, const std::string& path);

// Writes a glTF 2.0 binary with the skinned meshes "Body" and "Face", their materials and all clips.
void WriteCharacter(const std::string& path, const std::string& name, const Skeleton& skeleton, const SkinnedMesh& body,
                    const SkinnedMesh& face, const Picture& expressions, const std::vector<BakedClip>& clips);

// A thing without clips and face. It hangs on one bone, so that it is drawn with the materials of the characters.
void WriteProp(const std::string& path, const std::string& name, const SkinnedMesh& body);

}  // namespace tovrik
