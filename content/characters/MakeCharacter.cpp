#include <cstdio>
#include <exception>
#include <filesystem>

#include "GlbWriter.h"

// Usage: make-character NAME FOLDER
// Writes NAME.glb for the stage, and a finer Portraits/NAME.glb for close views.
namespace {
constexpr size_t StageTriangles = 3600, PortraitTriangles = 7000;
}

int main(int argumentCount, char** arguments) try {
    using namespace tovrik;
    if (argumentCount != 3) {
        std::fprintf(stderr, "Usage: %s NAME FOLDER\n", arguments[0]);
        return 2;
    }
    const CharacterDesign design = DesignCharacter(arguments[1]);
    const std::filesystem::path folder = arguments[2], portraits = folder / "Portraits";
    std::filesystem::create_directories(portraits);

    const BodySculpture sculpture(design);
    const Skeleton skeleton = BuildSkeleton(design.plan);
    const SkinnedMesh face = BuildFace(design);
    const Picture expressions = PaintFaces(design.face);
    std::vector<BakedClip> clips;
    for (const Clip& clip : GetClips()) clips.push_back({clip.name, BakeClip(clip, design.plan)});

    const std::string file = design.name + ".glb";
    WriteGlb(folder / file, design.name, skeleton, sculpture.Reduce(StageTriangles), face, expressions, clips);
    WriteGlb(portraits / file, design.name, skeleton, sculpture.Reduce(PortraitTriangles), face, expressions, clips);
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", arguments[0], error.what());
    return 1;
}
