// The lines that tell what the wheel did, without saying to whom.
#pragma once
#include <string>

#include "localization/Localized.h"

namespace tovrik {

struct RoundFeed {
    static std::string Sabotaged() { return Localized::Get("wheel.someoneSabotaged"); }
    static std::string Bonus() { return Localized::Get("wheel.someoneBonus"); }
};

}  // namespace tovrik
