// The server's switch that lets players choose between classic and versus rooms.
#pragma once
#include <string_view>

#include "core/switches/SwitchText.h"
#include "engine/scene/Event.h"

namespace tovrik {

class ModeChoice {
public:
    static constexpr std::string_view ColumnKey = "can_select_mode", CamelKey = "canSelectMode";

    static bool Available() { return isOn; }
    static inline Event<> Changed;

    static bool Parse(std::string_view raw) { return ParseSwitch(raw); }
    static void Apply(bool on) {
        if (on == isOn) return;
        isOn = on;
        Changed.Raise();
    }
    static void ForceForTesting(bool on) { Apply(on); }
    static void ResetState() {
        isOn = false;
        Changed.Clear();
    }

private:
    static inline bool isOn = false;
};

}  // namespace tovrik
