#include "core/choices/Cosmetic.h"

#include "engine/base/Text.h"

namespace tovrik {

std::string Cosmetic::Id() const {
    if (!IsBlank(RewardId)) return std::string(Trim(RewardId));
    return Shows.substr(Shows.rfind('/') + 1);
}

std::string Cosmetic::Label() const { return IsBlank(DisplayName) ? Id() : std::string(Trim(DisplayName)); }

}  // namespace tovrik
