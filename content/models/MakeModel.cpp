#include <cstdio>
#include <exception>
#include <filesystem>

#include "GlbWriter.h"

namespace tovrik {
namespace {

constexpr size_t StageTriangles = 3600, PortraitTriangles = 7000, PropTriangles = 1100;

// Writes one file for the stage, and a finer one for close views.
void MakeCharacter(const CharacterDesign& design, const std::filesystem::path& folder) {
    const Sculpture sculpture(design.layers);
    const Skeleton skeleton = BuildSkeleton(design.plan);
    const SkinnedMesh face = BuildFace(design);
    const Picture expressions = PaintFaces(design.face);
    std::vector<BakedClip> clips;
    for (const Clip& clip : GetClips()) clips.push_back({clip.name, BakeClip(clip, design.plan), clip.loops});

    const std::filesystem::path portraits = folder / "Portraits", file = design.name + ".glb";
    std::filesystem::create_directories(portraits);
    WriteCharacter(folder / file, design.name, skeleton, sculpture.Reduce(StageTriangles), face, expressions, clips);
    WriteCharacter(portraits / file, design.name, skeleton, sculpture.Reduce(PortraitTriangles), face, expressions,
                   clips);
}

void MakeProp(const PropDesign& design, const std::filesystem::path& folder) {
    // Props are designed as large as a head, because the sculpture's detail is made for characters.
    constexpr float scale = 0.25f;
    SkinnedMesh mesh = Sculpture(design.layers).Reduce(PropTriangles);
    for (SkinnedVertex& vertex : mesh.vertices) vertex.position *= scale;
    std::filesystem::create_directories(folder);
    WriteProp(folder / (design.name + ".glb"), design.name, mesh);
}

}  // namespace
}  // namespace tovrik

int main(int argumentCount, char** arguments) try {
    const std::string kind = argumentCount == 4 ? arguments[1] : "";
    if (kind == "character") {
        tovrik::MakeCharacter(tovrik::DesignCharacter(arguments[2]), arguments[3]);
    } else if (kind == "prop") {
        tovrik::MakeProp(tovrik::DesignProp(arguments[2]), arguments[3]);
    } else {
        std::fprintf(stderr, "Usage: %s character|prop NAME FOLDER\n", arguments[0]);
        return 2;
    }
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", arguments[0], error.what());
    return 1;
}
