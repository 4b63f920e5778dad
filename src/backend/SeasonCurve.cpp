#include "backend/SeasonCurve.h"

#include <algorithm>
#include <cstdint>
#include <limits>

namespace tovrik {

namespace {

constexpr std::int64_t Most = std::numeric_limits<int>::max();

int Saturated(std::int64_t value) { return static_cast<int>(std::min(value, Most)); }

// Right up to 32 bits, and above them whenever the true number is.
std::int64_t XpAt(std::int64_t level, std::int64_t xpPerTier, std::int64_t step) {
    const std::int64_t tiers = std::max<std::int64_t>(0, level - 1);
    const std::int64_t steps = std::min(tiers * (tiers - 1) / 2, Most + 1);  // so that the product fits into 64 bits
    return tiers * std::max<std::int64_t>(1, xpPerTier) + steps * std::max<std::int64_t>(0, step);
}

std::int64_t CostAt(std::int64_t level, std::int64_t xpPerTier, std::int64_t step) {
    return std::max<std::int64_t>(1, xpPerTier) + std::max<std::int64_t>(0, step) * (level - 1);
}

}  // namespace

int SeasonCurve::XpForLevel(int level, int xpPerTier, int step) { return Saturated(XpAt(level, xpPerTier, step)); }

int SeasonCurve::CostOf(int level, int xpPerTier, int step, int maxTier) {
    return level < 1 || level >= maxTier ? 0 : Saturated(CostAt(level, xpPerTier, step));
}

int SeasonCurve::LevelFor(int xp, int xpPerTier, int step, int maxTier) {
    xp = std::max(0, xp);
    // The highest level that begins at or below this XP. A season may well claim two billion of them.
    int reached = 1, beyond = std::max(1, maxTier);
    while (reached < beyond) {
        const int middle = beyond - (beyond - reached) / 2;
        if (XpAt(middle, xpPerTier, step) <= xp)
            reached = middle;
        else
            beyond = middle - 1;
    }
    return reached;
}

SeasonProgress SeasonCurve::Progress(int xp, int xpPerTier, int step, int maxTier) {
    const int last = std::max(1, maxTier), level = LevelFor(xp, xpPerTier, step, maxTier);
    if (level == last) {
        const int full = last == 1 ? 1 : Saturated(CostAt(last - 1, xpPerTier, step));
        return {level, full, full};
    }
    return {level, std::max(0, xp) - XpForLevel(level, xpPerTier, step), Saturated(CostAt(level, xpPerTier, step))};
}

}  // namespace tovrik
