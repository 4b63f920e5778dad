#include "core/native/NativeReview.h"

#include "engine/base/Log.h"
#include "engine/device/Device.h"

namespace tovrik {

bool NativeReview::Request() {
    const bool isAsked = Device().RequestReview();
    if (isAsked)
        Log::Info("[Avis] Demande native Google Play envoyee.");
    else
        Log::Warning("[Avis] Demande native Google Play impossible : aucune boutique sur cet appareil");
    return isAsked;
}

}  // namespace tovrik
