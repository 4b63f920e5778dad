// How the server's switches are read: leniently, since people type them into a table.
#pragma once
#include <string>
#include <string_view>

namespace tovrik {

// White space and then double quotes are stripped from both ends, the rest is lower-cased.
std::string CleanSwitchText(std::string_view raw);

// On only for "1", "true", "yes" and "on".
bool ParseSwitch(std::string_view raw);

// For switches that name something: as CleanSwitchText, without white space inside the quotes. "null" names nothing.
std::string ParseSwitchName(std::string_view raw);

}  // namespace tovrik
