// Whether the player may put RokiBucks at stake on a room: everybody while the server's switch is on, else only
// moderators and administrators.
#pragma once
#include <array>

#include "core/switches/ServerSwitch.h"

namespace tovrik {

class PrizeAccess : public ServerSwitch<PrizeAccess> {  // Changed: something that Available depends on
public:
    static constexpr std::string_view ColumnKey = "prize_open", CamelKey = "prizeOpen";

    static bool Available();
    static bool PopulationOpen() { return isOn; }  // the server's switch

    static void Apply(bool isOpen);
    static void ResetState();

private:
    static inline bool isFollowing = false;
    static inline std::array<Subscription, 3> sources;
};

}  // namespace tovrik
