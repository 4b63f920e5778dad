#include "core/native/NativeShare.h"

#include "engine/base/Log.h"
#include "engine/device/Device.h"

namespace tovrik {

bool NativeShare::ShareText(const std::string& text, const std::string& chooserTitle) {
    if (Device().Share(text, chooserTitle)) return true;
    Log::Warning("[Partage] Fenetre de partage Android impossible : aucune sur cet appareil");
    Device().SetClipboard(text);
    return false;
}

}  // namespace tovrik
