// The server's switch that opens prize stakes to every player.
#pragma once
#include <string_view>

#include "engine/scene/Event.h"

namespace tovrik {

class PrizeAccess {
public:
    static constexpr std::string_view ColumnKey = "prize_open", CamelKey = "prizeOpen";

    static bool PopulationOpen() { return populationOpen; }
    static inline Event<> Changed;

    static bool Parse(std::string_view raw);
    static void Apply(bool isOpen);
    static void ForceForTesting(bool isOpen) { Apply(isOpen); }
    static void ResetState();  // first phase of the launch

private:
    static inline bool populationOpen = false;
};

}  // namespace tovrik
