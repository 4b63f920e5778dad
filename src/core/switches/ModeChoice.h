// The server's switch that lets players choose between classic and versus rooms.
#pragma once
#include "core/switches/ServerSwitch.h"

namespace tovrik {

class ModeChoice : public ServerSwitch<ModeChoice> {
public:
    static constexpr std::string_view ColumnKey = "can_select_mode", CamelKey = "canSelectMode";
    static bool Available() { return isOn; }
};

}  // namespace tovrik
