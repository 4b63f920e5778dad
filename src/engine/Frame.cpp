#include "engine/Frame.h"

#include "engine/interface/Interface.h"
#include "engine/scene/Objects.h"

namespace tovrik {

void RunFrame(double realSeconds, const std::function<void()>& draw) {
    if (world) world->Update(realSeconds);
    if (interface) interface->Update();
    if (draw) draw();
    if (world) world->EndFrame();
}

}  // namespace tovrik
