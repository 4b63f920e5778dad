#include "backend/RokiBucksIcons.h"

#include "core/choices/LoadCatalog.h"
#include "engine/base/Text.h"

namespace tovrik {

const RokiBucksIcons* RokiBucksIcons::Instance() {
    if (!isLookedFor) {
        isLookedFor = true;
        instance = LoadCatalog<RokiBucksIcons>(ResourcePath);
        if (!instance)
            Log::Info(
                "[RokiBucks] Aucun 'RokiBucksIcons' dans les Resources : la boutique s'affichera sans vignettes.");
    }
    return instance.get();
}

void RokiBucksIcons::ForgetCache() {
    isLookedFor = false;
    instance.reset();
}

std::string RokiBucksIcons::Currency() { return Instance() ? Instance()->currencyIcon : ""; }

std::string RokiBucksIcons::Lookup(std::string_view key) {
    if (key.empty() || !Instance()) return {};
    for (const IconEntry& entry : Instance()->icons) {
        if (EqualsIgnoreCase(entry.key, key)) return entry.icon;
    }
    return {};
}

std::string RokiBucksIcons::For(std::string_view productId, std::string_view sharedKey) {
    std::string icon = Lookup(productId);
    return icon.empty() ? Lookup(sharedKey) : icon;
}

}  // namespace tovrik
