#include "stage/ScreamerFlash.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "engine/base/SeededRandom.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "engine/interface/RectTweens.h"
#include "engine/scene/World.h"

namespace tovrik {

void ScreamerFlash::ResetState() {
    warned = false;
    lastShown.clear();
}

static std::vector<std::string> Faces() { return Resources::All("UI/Halloween/Screamer", {".png", ".jpg"}); }

std::vector<Picture> ScreamerFlash::ReadAhead() {
    std::vector<Picture> faces;
    for (const std::string& face : Faces()) faces.push_back(Pictures::Load(face));
    return faces;
}

std::string ScreamerFlash::ChooseFace() {
    const std::vector<std::string> faces = Faces();
    if (faces.empty()) return "";
    const int count = static_cast<int>(faces.size());
    int face = Chance::Range(0, count);
    if (count > 1 && faces[static_cast<std::size_t>(face)] == lastShown)
        face = (face + Chance::Range(1, count)) % count;
    return lastShown = faces[static_cast<std::size_t>(face)];
}

void ScreamerFlash::Show(float delaySeconds) {
    const std::string path = ChooseFace();
    if (path.empty()) {
        if (!std::exchange(warned, true))
            Log::Warning(
                "[Malus] Screamer sans image : deposer une image importee en Sprite dans "
                "Resources/UI/Halloween/Screamer/.");
        return;
    }
    Canvas* canvas = AddCanvas(world->scene, "ScreamerFlash", {.order = 29000});
    Place place = Fill();
    place.scale = {0.4f, 0.4f};
    Rect* face =
        Add<Image>(canvas, "Face", {.picture = Pictures::Load(path), .aspect = Aspect::Keep, .catchesPointer = false},
                   {.at = place, .alpha = 0})
            ->rect;
    Sequence(face)
        .Wait(std::max(delaySeconds, 0.0f))
        .Call([face] { face->SetAlpha(1); })
        .Append(ScaleTo(face, 1.15f, {.seconds = 0.12, .ease = Ease::OutBack}))
        .Append(ScaleTo(face, 1, {.seconds = 0.08}))
        .Join(ShakePosition(face, 18, {.seconds = 0.55, .vibrations = 30}))
        .Append(FadeTo(face, 0, {.seconds = 0.3}))
        .Call([canvas] { canvas->node->Destroy(); });
}

}  // namespace tovrik
