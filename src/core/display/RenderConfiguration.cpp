#include "core/display/RenderConfiguration.h"

#include <algorithm>

#include "engine/base/Json.h"
#include "engine/base/Resources.h"
#include "engine/device/AppPlatform.h"
#include "engine/device/DisplaySettings.h"

namespace tovrik {

void RenderConfiguration::Apply() {
    RenderConfiguration configured;
    if (const auto text = Resources::Text("RenderSettings")) {
        configured = FromJsonText<RenderConfiguration>(*text).value_or(configured);
    }
    DisplaySettings::RenderScale = AppPlatform::IsMobile ? std::clamp(configured.phoneRenderScale, 0.25f, 1.0f) : 1.0f;
    DisplaySettings::HasBlurredScene = configured.interfaceBlur;
    DisplaySettings::HasSceneCopy = configured.sceneCopy;
}

}  // namespace tovrik
