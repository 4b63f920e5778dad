#include "core/native/MobileStorePage.h"

#include "core/Deployment.h"
#include "engine/base/Log.h"
#include "engine/device/AppPlatform.h"
#include "engine/device/Device.h"

namespace tovrik {

std::string MobileStorePage::Url() {
    if (AppPlatform::IsApple) return Deployment::Current().appleStorePageUrl;
    return AppPlatform::IsMobile ? Deployment::Current().androidStorePageUrl : std::string();
}

void MobileStorePage::Open() {
    const std::string url = Url();
    if (url.empty()) return;
    Log::Info("[Boutique] Fiche mobile ouverte : " + url);
    Device().OpenWebAddress(url);
}

}  // namespace tovrik
