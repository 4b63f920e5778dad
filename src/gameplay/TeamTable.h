// Counts, balances and fills the two teams of a versus room. Lists hold the side of each rank.
#pragma once
#include <vector>

#include "gameplay/RoundPhase.h"

namespace tovrik {

struct TeamTable {
    struct Sides {
        int blue = 0, red = 0;
    };
    static Sides Count(const std::vector<TeamSide>& sides);
    static TeamSide NextFor(int blue, int red) { return blue < red ? TeamSide::Blue : TeamSide::Red; }
    static bool Balanced(const std::vector<TeamSide>& sides, int playerCount);
    static void Fill(std::vector<TeamSide>& sides);  // gives every None a side, the smaller team first
    static TeamSide Other(TeamSide side) { return side == TeamSide::Red ? TeamSide::Blue : TeamSide::Red; }
};

}  // namespace tovrik
