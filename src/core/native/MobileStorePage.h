// The game's page in the phone's store.
#pragma once
#include <string>

namespace tovrik {

struct MobileStorePage {
    static std::string Url();  // for this build; empty on a desktop
    static void Open();        // nothing without an address
};

}  // namespace tovrik
