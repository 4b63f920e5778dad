// Two modes of a table that only full administrators may switch on: every take is distorted, or every take is tuned.
#pragma once
#include <string>

#include "core/switches/AdminAccess.h"
#include "engine/base/Log.h"

namespace tovrik {

// `Mode` derives from this and names its Tag for the log.
template <class Mode> class TableMode {
public:
    static bool Available() { return AdminAccess::IsFullAdmin(); }
    static bool Enabled() { return isOn; }
    static inline Event<> Changed;

    static void SetEnabled(bool on) {
        const std::string what = std::string(Mode::Tag) + " Mode ";
        if (on && !Available()) return Log::Warning(what + "refuse. " + AdminAccess::Explain());
        if (on == isOn) return;
        isOn = on;
        Log::Info(what + (on ? "allume." : "eteint."));
        Changed.Raise();
    }
    static void ResetState() {
        isOn = false;
        Changed.Clear();
    }

private:
    friend Mode;
    TableMode() = default;
    static inline bool isOn = false;
};

class SaturationMode : public TableMode<SaturationMode> {
public:
    static constexpr const char* Tag = "[Saturation]";
};

class AutotuneMode : public TableMode<AutotuneMode> {
public:
    static constexpr const char* Tag = "[Autotune]";
};

}  // namespace tovrik
