#include "backend/PlayerStats.h"

#include "engine/base/Settings.h"

namespace tovrik {

int PlayerStats::BestTake() { return Settings::GetInt(BestTakeKey); }

bool PlayerStats::RecordTake(int score) {
    if (score <= BestTake()) return false;
    Settings::SetInt(BestTakeKey, score);
    Settings::Save();
    return true;
}

}  // namespace tovrik
