// Two modes of a table that only full administrators may switch on: every take is distorted, or every take is tuned.
#pragma once
#include <string_view>

#include "core/switches/AdminAccess.h"

namespace tovrik {

class TableModes {
public:
    static bool Available() { return AdminAccess::IsFullAdmin(); }

private:
    friend class SaturationMode;
    friend class AutotuneMode;
    static void Set(bool& enabled, bool isOn, std::string_view name, Event<>& changed);
};

class SaturationMode {
public:
    static bool Available() { return TableModes::Available(); }
    static bool Enabled() { return enabled; }
    static void SetEnabled(bool isOn) { TableModes::Set(enabled, isOn, "Saturation", Changed); }
    static inline Event<> Changed;
    static void ResetState() {
        enabled = false;
        Changed.Clear();
    }

private:
    static inline bool enabled = false;
};

class AutotuneMode {
public:
    static bool Available() { return TableModes::Available(); }
    static bool Enabled() { return enabled; }
    static void SetEnabled(bool isOn) { TableModes::Set(enabled, isOn, "Autotune", Changed); }
    static inline Event<> Changed;
    static void ResetState() {
        enabled = false;
        Changed.Clear();
    }

private:
    static inline bool enabled = false;
};

}  // namespace tovrik
