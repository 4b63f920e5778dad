#include "gameplay/TeamTable.h"

#include <algorithm>

namespace tovrik {

TeamTable::Sides TeamTable::Count(const std::vector<TeamSide>& sides) {
    return {static_cast<int>(std::ranges::count(sides, TeamSide::Blue)),
            static_cast<int>(std::ranges::count(sides, TeamSide::Red))};
}

bool TeamTable::Balanced(const std::vector<TeamSide>& sides, int playerCount) {
    const auto [blue, red] = Count(sides);
    return blue > 0 && blue == red && 2 * blue == playerCount;
}

void TeamTable::Fill(std::vector<TeamSide>& sides) {
    auto [blue, red] = Count(sides);
    for (TeamSide& side : sides) {
        if (side != TeamSide::None) continue;
        side = NextFor(blue, red);
        ++(side == TeamSide::Blue ? blue : red);
    }
}

}  // namespace tovrik
