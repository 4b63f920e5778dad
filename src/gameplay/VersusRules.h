// How a versus game is won.
#pragma once
#include "gameplay/RoundPhase.h"

namespace tovrik {

struct VersusRules {
    static constexpr int PerPlayerTarget = 500;
    static constexpr int MaxRounds = 10;
    static int TargetFor(int playersOfLargerTeam) {
        return PerPlayerTarget * (playersOfLargerTeam < 2 ? 1 : playersOfLargerTeam);
    }
    static TeamSide Leader(int blue, int red) {
        return blue == red ? TeamSide::None : blue > red ? TeamSide::Blue : TeamSide::Red;
    }
    static bool Reached(int blue, int red, int target) { return blue >= target || red >= target; }
};

}  // namespace tovrik
