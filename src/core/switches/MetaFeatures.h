// The server's switch of progression and shop: season, wallet, purchases, prizes, leaderboard and cosmetics.
#pragma once
#include <string_view>

#include "core/switches/SwitchText.h"
#include "engine/scene/Event.h"

namespace tovrik {

class MetaFeatures {
public:
    static constexpr std::string_view ColumnKey = "meta_open", CamelKey = "metaOpen";

    static bool Available() { return available; }
    static bool Resolved() { return resolved; }  // the server has answered, whatever it said
    static inline Event<> Changed;               // of Available

    static bool Parse(std::string_view raw) { return ParseSwitch(raw); }
    static void Apply(bool isAvailable) {
        resolved = true;
        if (isAvailable == available) return;
        available = isAvailable;
        Changed.Raise();
    }
    static void ForceForTesting(bool isAvailable) { Apply(isAvailable); }
    static void ResetState() {
        available = resolved = false;
        Changed.Clear();
    }

private:
    static inline bool available = false, resolved = false;
};

}  // namespace tovrik
