#include "ui/toolkit/SideMargin.h"

#include "engine/device/AppPlatform.h"
#include "engine/interface/Interface.h"
#include "ui/toolkit/Look.h"

namespace tovrik {

float SideMargin() {
    constexpr float besideCamera = 136, ratioOfLongPhones = 2;
    const Vec2 screen = interface->Screen();
    return AppPlatform::IsMobile && screen.x > ratioOfLongPhones * screen.y ? besideCamera : Look::ScreenMargin;
}

}  // namespace tovrik
