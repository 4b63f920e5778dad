// The rules of a table as the host publishes them to the room.
#pragma once

namespace tovrik {

struct TableRules {
    int RoundCount = 5;  // of a classic game
    bool WheelEnabled = true;
    bool SoundWhileRecording = false;
    bool ShuffleOrder = false;
    bool HalloweenEnabled = true;
    bool operator==(const TableRules&) const = default;
};

}  // namespace tovrik
