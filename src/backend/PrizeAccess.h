// Whether the player may put RokiBucks at stake on a room: everybody while the server's switch is on, else only
// moderators and administrators.
#pragma once
#include <array>
#include <string_view>

#include "engine/scene/Event.h"

namespace tovrik {

class PrizeAccess {
public:
    static constexpr std::string_view ColumnKey = "prize_open", CamelKey = "prizeOpen";

    static bool Available();
    static bool PopulationOpen() { return populationOpen; }  // the server's switch
    static inline Event<> Changed;                           // something that Available depends on

    static bool Parse(std::string_view raw);
    static void Apply(bool isOpen);
    static void ForceForTesting(bool isOpen) { Apply(isOpen); }
    static void ResetState();  // first phase of the launch

private:
    static inline bool populationOpen = false, isFollowing = false;
    static inline std::array<Subscription, 3> sources;
};

}  // namespace tovrik
