/*
 * Flips a mode's flag that the caller owns. Switching on needs administrator rights, switching off
 * doesn't, and the event follows once the flag is stored.
 */
#include "core/switches/TableModes.h"

#include <string>

#include "engine/base/Log.h"

namespace tovrik {

void TableModes::Set(bool& enabled, bool isOn, std::string_view name, Event<>& changed) {
    const std::string tag = "[" + std::string(name) + "] Mode ";
    if (isOn && !Available()) {
        Log::Warning(tag + "refuse. " + AdminAccess::Explain());
        return;
    }
    if (enabled == isOn) return;
    enabled = isOn;
    Log::Info(tag + (isOn ? "allume" : "eteint") + ".");
    changed.Raise();
}

}  // namespace tovrik
