// A feature that the server opens and closes for everybody. `Switch` derives from this and names its ColumnKey and
// CamelKey, the two forms in which the server may write its field.
#pragma once
#include <string_view>

#include "core/switches/SwitchText.h"
#include "engine/scene/Event.h"

namespace tovrik {

template <class Switch> class ServerSwitch {
public:
    static inline Event<> Changed;

    static bool Parse(std::string_view raw) { return ParseSwitch(raw); }
    static void Apply(bool on) {
        if (on == isOn) return;
        isOn = on;
        Changed.Raise();
    }
    static void ForceForTesting(bool on) { Switch::Apply(on); }
    static void ResetState() {
        isOn = false;
        Changed.Clear();
    }

protected:
    static inline bool isOn = false;

private:
    friend Switch;
    ServerSwitch() = default;
};

}  // namespace tovrik
