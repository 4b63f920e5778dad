#include "core/display/MobileRenderScale.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "core/scenes/SceneNames.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/device/AppPlatform.h"
#include "engine/device/DisplaySettings.h"
#include "engine/scene/Scenes.h"

namespace tovrik {

void MobileRenderScale::Install() {
    static Subscription heard;
    heard.End();
    if (!AppPlatform::IsMobile) return;
    heard = Scenes::ActiveChanged.On([origin = -1.0f](const std::string& scene) mutable {
        float& scale = DisplaySettings::RenderScale;
        if (origin < 0) origin = scale;
        const float target = scene == SceneNames::Results ? FullScale : origin;
        if (std::abs(target - scale) <= 1e-6f * std::max(target, scale)) return;
        scale = target;
        Log::Info(Format("[Rendu] Echelle de rendu {0:0.##} sur '{1}'.", target, scene));
    });
}

}  // namespace tovrik
