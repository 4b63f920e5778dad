#include "core/choices/Cosmetic.h"

#include "engine/base/Text.h"

namespace tovrik {

std::string Cosmetic::Id() const {
    if (!IsBlank(rewardId)) return std::string(Trim(rewardId));
    return shows.substr(shows.rfind('/') + 1);
}

std::string Cosmetic::Label() const { return IsBlank(displayName) ? Id() : std::string(Trim(displayName)); }

}  // namespace tovrik
