// The rules of a table as the host publishes them to the room.
#pragma once

namespace tovrik {

struct TableRules {
    int roundCount = 5;  // of a classic game
    bool wheelEnabled = true;
    bool soundWhileRecording = false;
    bool shuffleOrder = false;
    bool halloweenEnabled = true;
    bool operator==(const TableRules&) const = default;
};

}  // namespace tovrik
