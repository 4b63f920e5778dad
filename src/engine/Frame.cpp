/*
 * Runs one frame in a fixed order, skipping the world, interface or drawing when there is none.
 */
#include "engine/Frame.h"

#include "engine/interface/EscapeRule.h"
#include "engine/interface/Interface.h"
#include "engine/scene/World.h"
#include "engine/space/Camera.h"
#include "engine/space/ScreenCapture.h"

namespace tovrik {

void RunFrame(double realSeconds, const std::function<void()>& draw) {
    EscapeRule::Apply();
    if (world) world->Update(realSeconds);
    LinkCanvasesInWorld();
    if (interface) interface->Update();
    if (draw) draw();
    // A capture still wanted after drawing gets an empty picture, so the request doesn't linger
    // into later frames.
    if (ScreenCapture::IsWanted()) ScreenCapture::Deliver({});  // nothing was drawn
    if (world) world->EndFrame();
}

}  // namespace tovrik
