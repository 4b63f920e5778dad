// What a second program says before it ends: a data folder belongs to one.
#pragma once
#include <string>

namespace tovrik {

// In the player's language where the system's box can draw it: it has Latin letters, and boxes or signs in place of
// others. Else in English.
std::string SecondProgramNotice();

}  // namespace tovrik
