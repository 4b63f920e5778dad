// The player's records on this device.
#pragma once

namespace tovrik {

class PlayerStats {
public:
    static constexpr const char* BestTakeKey = "tovrik.bestTake";

    static int BestTake();              // the highest score of a take
    static bool RecordTake(int score);  // true for a new best
};

}  // namespace tovrik
