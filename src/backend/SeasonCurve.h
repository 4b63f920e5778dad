// The arithmetic of a season's levels: the first tier costs `xpPerTier`, each further one `step` more. Results beyond
// 32 bits are the largest number there is.
#pragma once

namespace tovrik {

struct SeasonProgress {
    int level = 1;
    int into = 0;  // XP gathered since the level began
    int cost = 1;  // XP to the next one; the last level counts as full
    bool operator==(const SeasonProgress&) const = default;
};

class SeasonCurve {
public:
    static int XpForLevel(int level, int xpPerTier, int step);           // in all, from 0 XP
    static int CostOf(int level, int xpPerTier, int step, int maxTier);  // of the way to the next one; 0: there is none
    static int LevelFor(int xp, int xpPerTier, int step, int maxTier);
    static SeasonProgress Progress(int xp, int xpPerTier, int step, int maxTier);
};

}  // namespace tovrik
