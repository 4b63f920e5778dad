#include "core/choices/Cosmetic.h"

#include "engine/base/Text.h"
#include "localization/Localized.h"

namespace tovrik {

std::string Cosmetic::Id() const {
    if (!IsBlank(rewardId)) return std::string(Trim(rewardId));
    return shows.substr(shows.rfind('/') + 1);
}

std::string Cosmetic::Label() const { return IsBlank(displayName) ? Id() : Localized::Get(Trim(displayName)); }

}  // namespace tovrik
