#include "stage/HalloweenTitleBanner.h"

#include <algorithm>
#include <utility>

#include "core/scenes/ScreenFader.h"
#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "engine/interface/RectTweens.h"
#include "engine/scene/World.h"

namespace tovrik {

// The picture is there before it is wanted, but nobody would see it jump behind the veil.
static Routine<> Jump(Ref<Rect> title) {
    co_await Until([] { return ScreenFader::Openness() > 0; });
    Sequence(title, {.realTime = true})
        .Wait(0.65)
        .Call([title] { title->SetAlpha(1); })
        .Append(ScaleTo(title, 1.18f, {.seconds = 0.35, .ease = Ease::OutBack}))
        .Join(TurnTo(title, 4, {.seconds = 0.35, .ease = Ease::OutBack}))
        .Append(ScaleTo(title, 1, {.seconds = 0.12, .ease = Ease::InOutSine}))
        .Join(TurnTo(title, 0, {.seconds = 0.12, .ease = Ease::InOutSine}))
        .Append(ShakeRotation(title, 6, {.seconds = 0.45, .vibrations = 18}))
        .Append(PunchScale(title, {0.06f, 0.06f}, {.seconds = 0.85, .vibrations = 3, .elasticity = 0.5f}))
        .Append(ScaleTo(title, 1.35f, {.seconds = 0.3, .ease = Ease::InQuad}))
        .Join(FadeTo(title, 0, {.seconds = 0.3}))
        .Call([title] { title->node->Parent()->Destroy(); });
}

void HalloweenTitleBanner::ResetState() { warned = false; }

void HalloweenTitleBanner::Show() {
    const std::string path = "UI/Halloween/HalloweenEventTitle";
    if (!std::ranges::count(Resources::All("UI/Halloween", {".png", ".jpg"}), path)) {
        if (!std::exchange(warned, true))
            Log::Warning(
                "[Halloween] Titre de la nuit d'Halloween sans image : deposer l'image a "
                "Resources/UI/Halloween/HalloweenEventTitle.");
        return;
    }
    const Picture picture = Pictures::Load(path);
    constexpr float width = 1150;
    Canvas* canvas = AddCanvas(world->scene, "HalloweenTitleBanner", {.order = 29000});
    Place place = At(Align::Centre, {width, width * picture.size.y / std::max(picture.size.x, 1.0f)}, {0, 120});
    place.scale = {0, 0};
    place.rotation = -14;
    Rect* title = Add<Image>(canvas, "Title", {.picture = picture, .aspect = Aspect::Keep, .catchesPointer = false},
                             {.at = place, .alpha = 0})
                      ->rect;
    title->Start(Jump(title));
}

}  // namespace tovrik
