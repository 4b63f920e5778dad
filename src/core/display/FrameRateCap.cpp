#include "core/display/FrameRateCap.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/device/DisplaySettings.h"

namespace tovrik {

void FrameRateCap::Apply() {
    DisplaySettings::FrameRateCap = TargetFrameRate;
    if (DisplaySettings::VerticalSync) {
        Log::Warning(Format("[Affichage] Cap a {0} ips pose mais inerte : la synchro ", TargetFrameRate) +
                     "verticale est active (vSyncCount = 1), et elle prime. La cadence suivra l'ecran.");
    } else {
        Log::Info(Format("[Affichage] Images par seconde bornees a {0}.", TargetFrameRate));
    }
}

}  // namespace tovrik
