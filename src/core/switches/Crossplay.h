// The server's switch that lets phones meet desktop players. Off, phones don't see rooms with a desktop host.
#pragma once
#include "core/switches/ServerSwitch.h"

namespace tovrik {

class Crossplay : public ServerSwitch<Crossplay> {
public:
    static constexpr std::string_view ColumnKey = "crossplay_enabled", CamelKey = "crossplayEnabled";
    static bool Enabled() { return isOn; }
};

}  // namespace tovrik
