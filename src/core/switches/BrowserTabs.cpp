#include "core/switches/BrowserTabs.h"

#include "engine/base/Text.h"
#include "engine/device/AppPlatform.h"
#include "themes/VoicyFeature.h"

namespace tovrik {

std::string BrowserTabs::Opening() {
    const std::string& wished = AppPlatform::IsMobile ? mobile : pc;
    if (!wished.empty()) return wished;
    return std::string(VoicyFeature::FirstTab() ? Voicy : Popular);
}

std::string BrowserTabs::CategorySlug(std::string_view tab) {
    return tab.starts_with(CategoryPrefix) ? std::string(Trim(tab.substr(CategoryPrefix.size()))) : "";
}

void BrowserTabs::Apply(std::string_view rawPc, std::string_view rawMobile) {
    pc = Clean(rawPc);
    mobile = Clean(rawMobile);
}

}  // namespace tovrik
