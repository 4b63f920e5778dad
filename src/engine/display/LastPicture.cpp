#include "engine/display/LastPicture.h"

#include <algorithm>

#include "engine/interface/Interface.h"
#include "engine/interface/Textures.h"
#include "engine/space/Camera.h"
#include "engine/space/Lights.h"
#include "engine/space/ScreenCapture.h"

namespace tovrik {

static bool MovesByItself(const Canvas& canvas) {
    return std::ranges::any_of(canvas.picture.commands,
                               [](const DrawCommand& command) { return command.material != StandardMaterial; });
}

bool LastPicture::IsShown(Vec2 window) {
    // Graphics drivers hold their newest pictures back until more follow: three were seen.
    constexpr int heldBack = 6;
    if (!IsSameAgain(window)) timesDrawn = 0;
    if (timesDrawn > heldBack) return true;
    ++timesDrawn;
    return false;
}

bool LastPicture::IsSameAgain(Vec2 window) {
    const Surroundings* around = Surroundings::FirstEnabled();
    const Colour behind = around ? around->background : Rgb(0x000000);
    bool isSame = window == size && behind == background && !Camera::FirstEnabled() && !ScreenCapture::IsWanted() &&
                  !Textures::HasChanges();
    size = window;
    background = behind;

    const std::size_t count = interface ? interface->Canvases().size() : 0;
    isSame = isSame && canvases.size() == count;
    canvases.resize(count);
    for (std::size_t i = 0; i < count; ++i) {
        const Canvas* canvas = interface->Canvases()[i];
        Drawn& drawn = canvases[i];
        isSame =
            isSame && drawn.canvas == canvas && drawn.version == canvas->picture.version && !MovesByItself(*canvas);
        drawn = {canvas, canvas->picture.version};
    }
    return isSame;
}

}  // namespace tovrik
