/*
 * Normalises hand-typed switch values before comparing them, so that " "TRUE" " reads as on;
 * whatever isn't recognised is off.
 */
#include "core/switches/SwitchText.h"

#include "engine/base/Text.h"

namespace tovrik {

std::string CleanSwitchText(std::string_view raw) { return ToLower(Trim(Trim(raw), "\"")); }

bool ParseSwitch(std::string_view raw) {
    const std::string text = CleanSwitchText(raw);
    return text == "1" || text == "true" || text == "yes" || text == "on";
}

std::string ParseSwitchName(std::string_view raw) {
    std::string name(Trim(CleanSwitchText(raw)));
    return name == "null" ? "" : name;
}

}  // namespace tovrik
