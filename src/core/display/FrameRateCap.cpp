#include "core/display/FrameRateCap.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/device/DisplaySettings.h"

namespace tovrik {

void FrameRateCap::Apply() {
    DisplaySettings::FrameRateCap = TargetFrameRate;
    Log::Info(Format("[Affichage] Images par seconde bornees a {0}.", TargetFrameRate));
}

}  // namespace tovrik
