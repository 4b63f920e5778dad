#include "core/display/RenderDemand.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/device/Application.h"
#include "engine/device/DisplaySettings.h"

namespace tovrik {

void RenderDemand::Request(Kind kind, bool on) {
    int& count = kind == Kind::UiBlur ? blurCount : opaqueCount;
    count = std::max(count + (on ? 1 : -1), 0);
    Apply();
}

void RenderDemand::Install() {
    blurOrigin = DisplaySettings::HasBlurredScene;
    opaqueOrigin = DisplaySettings::HasSceneCopy;
    installed = true;
    quitting = Application::Quitting.On([] { Restore(); });
    Apply();
    Log::Info("[Rendu] Flou d'interface et copie opaque payes a la demande (1 feature(s) de flou, 1 pipeline(s)).");
}

void RenderDemand::Apply() {
    if (!installed) return;
    DisplaySettings::HasBlurredScene = blurOrigin && blurCount > 0;
    DisplaySettings::HasSceneCopy = opaqueOrigin && opaqueCount > 0;
}

void RenderDemand::Restore() {
    quitting.End();
    DisplaySettings::HasBlurredScene = blurOrigin;
    DisplaySettings::HasSceneCopy = opaqueOrigin;
    installed = false;
}

void RenderDemand::ResetStatics() {
    quitting.End();
    blurOrigin = opaqueOrigin = installed = false;
    blurCount = opaqueCount = 0;
}

}  // namespace tovrik
