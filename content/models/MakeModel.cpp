/*
 * Command line tool that builds one character or one prop from its design and writes it below an
 * assets folder. main picks the branch; a character yields two models of different detail, a
 * portrait and perhaps a few reveal pictures, while a prop yields a single model. The clips are
 * baked once and serve both the models and the pictures.
 */
#include <algorithm>
#include <cstdio>
#include <exception>
#include <filesystem>

#include "CharacterPicture.h"
#include "GlbWriter.h"

namespace fs = std::filesystem;

namespace tovrik {
namespace {

// Upper numbers passed to Reduce; the portrait body keeps more detail for close views.
constexpr size_t StageTriangles = 4700, PortraitTriangles = 7000, PropTriangles = 1100;

// The clips that reveal a result, each shown in its picture by the character it suits best.
struct Reveal {
    // character is compared with the design's name, so the spelling must match exactly.
    std::string_view clip, character;
    float seconds;   // of the moment that tells most
    glm::vec3 from;  // the direction it is seen from
};
constexpr glm::vec3 Front{0, 0.04f, 1}, Side{0.8f, 0.15f, 0.6f};
constexpr Reveal Reveals[] = {{"Wave", "Momo", 0.65f, Front},
                              {"Spin", "Fenna", 0.52f, Front},
                              {"Jump", "Pingo", 0.60f, Front},
                              {"Bow", "Merlo", 0.62f, Side},
                              {"Dance", "Bruno", 0.25f, Front}};

void DrawPictures(const CharacterDesign& design, const Sitter& sitter, const std::vector<BakedClip>& clips,
                  const fs::path& assets) {
    // Returns a reference into clips, without copying the pose. The name has to be among the
    // clips. The time is rounded down to a frame, so 0.65 s at 30 frames per second would be frame
    // 19, and at() throws if the clip is shorter.
    auto poseAt = [&](std::string_view name, float seconds) -> const BonePose& {
        const auto clip = std::ranges::find(clips, name, &BakedClip::name);
        return clip->frames.at(size_t(seconds * FramesPerSecond));
    };
    const BonePose& standing = poseAt("Idle", 0);
    SavePng(DrawCharacter(sitter, standing, "Happy", FrameHead(sitter, standing, 512)),
            assets / "Portraits" / (design.name + ".png"));
    // A character without an entry here gets just the portrait. The pictures are named after the
    // clip, so each clip should appear once.
    for (const Reveal& reveal : Reveals) {
        if (reveal.character != design.name) continue;
        const BonePose& pose = poseAt(reveal.clip, reveal.seconds);
        SavePng(DrawCharacter(sitter, pose, "VeryHappy", FrameWhole(sitter, pose, reveal.from, 256)),
                assets / "UI/Reveals" / (std::string(reveal.clip) + ".png"));
    }
}

void MakeCharacter(const CharacterDesign& design, const fs::path& assets) {
    const Sculpture sculpture(design.pieces);
    const Skeleton skeleton = BuildSkeleton(design.plan);
    // Both bodies come from the same sculpture and differ only in the triangle count, so they
    // share skeleton, face and clips.
    const SkinnedMesh body = sculpture.Reduce(StageTriangles), fineBody = sculpture.Reduce(PortraitTriangles);
    const SkinnedMesh face = BuildFace(design);
    const Picture expressions = PaintFaces(design.face);
    std::vector<BakedClip> clips;
    for (const Clip& clip : GetClips()) clips.push_back({clip.name, BakeClip(clip, design.plan), clip.loops});

    const fs::path folder = assets / "Characters", portraits = folder / "Portraits", file = design.name + ".glb";
    // Creates the parent folder as well, which the first file needs, since WriteCharacter makes no
    // folders itself.
    fs::create_directories(portraits);
    WriteCharacter(folder / file, design.name, skeleton, body, face, expressions, clips);
    WriteCharacter(portraits / file, design.name, skeleton, fineBody, face, expressions, clips);
    DrawPictures(design, {skeleton, fineBody, face, expressions}, clips, assets);
}

void MakeProp(const PropDesign& design, const fs::path& assets) {
    SkinnedMesh mesh = Sculpture(design.pieces).Reduce(PropTriangles);
    for (SkinnedVertex& vertex : mesh.vertices) vertex.position *= design.scale;
    const fs::path folder = assets / "Props";
    fs::create_directories(folder);
    WriteProp(folder / (design.name + ".glb"), design.name, mesh);
}

}  // namespace
}  // namespace tovrik

// The try covers the whole body, so an exception from any step ends as a message and exit code 1.
int main(int argumentCount, char** arguments) try {
    // With a wrong number of arguments kind stays empty, which leads to the usage text and exit
    // code 2.
    const std::string kind = argumentCount == 4 ? arguments[1] : "";
    if (kind == "character") {
        tovrik::MakeCharacter(tovrik::DesignCharacter(arguments[2]), arguments[3]);
    } else if (kind == "prop") {
        tovrik::MakeProp(tovrik::DesignProp(arguments[2]), arguments[3]);
    } else {
        std::fprintf(stderr, "Usage: %s character|prop NAME ASSETS\n", arguments[0]);
        return 2;
    }
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", arguments[0], error.what());
    return 1;
}
