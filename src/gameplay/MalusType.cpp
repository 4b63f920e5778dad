#include "gameplay/MalusType.h"

#include <array>

namespace tovrik {

std::string ToString(MalusType type) {
    constexpr std::array names{"None",      "Saturation", "PitchShift", "Cutouts",    "Echo",     "PartialMute",
                               "BitCrush",  "Crap",       "Tremor",     "Swap",       "Autotune", "Reverb",
                               "Possessed", "Screamer",   "Banshee",    "WitchCackle"};
    const int number = static_cast<int>(type);
    return number >= 0 && number < static_cast<int>(names.size()) ? names[static_cast<std::size_t>(number)]
                                                                  : std::to_string(number);
}

}  // namespace tovrik
