#include "core/display/FrameRateCap.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/device/DisplaySettings.h"

namespace tovrik {

void FrameRateCap::Apply() {
    DisplaySettings::FrameRateCap = TargetFrameRate;
    if (const int syncs = DisplaySettings::VerticalSync ? 1 : 0; syncs != 0) {
        Log::Warning(Format("[Affichage] Cap a {0} ips pose mais inerte : la synchro ", TargetFrameRate) +
                     Format("verticale est active (vSyncCount = {0}), et elle ", syncs) +
                     "prime. La cadence suivra l'ecran.");
    } else {
        Log::Info(Format("[Affichage] Images par seconde bornees a {0}.", TargetFrameRate));
    }
}

}  // namespace tovrik
