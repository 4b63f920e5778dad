// The server's switch of progression and shop: season, wallet, purchases, prizes, leaderboard and cosmetics.
#pragma once
#include "core/switches/ServerSwitch.h"

namespace tovrik {

class MetaFeatures : public ServerSwitch<MetaFeatures> {
public:
    static constexpr std::string_view ColumnKey = "meta_open", CamelKey = "metaOpen";
    static bool Available() { return isOn; }
    static bool Resolved() { return resolved; }  // the server has answered, whatever it said

    static void Apply(bool on) {
        resolved = true;
        ServerSwitch::Apply(on);
    }
    static void ResetState() {
        resolved = false;
        ServerSwitch::ResetState();
    }

private:
    static inline bool resolved = false;
};

}  // namespace tovrik
