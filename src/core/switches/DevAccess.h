// The rights of the game's owner, whose account the deployment names.
#pragma once
#include <string>

namespace tovrik {

class DevAccess {
public:
    static bool IsOwner();
    static bool CanAddBots();      // the owner, or a full administrator
    static std::string Explain();  // for the log, in French
};

}  // namespace tovrik
