#include "gameplay/MalusType.h"

#include <algorithm>

namespace tovrik {

namespace {

constexpr std::string_view Names[] = {"None",      "Saturation", "PitchShift", "Cutouts",    "Echo",     "PartialMute",
                                      "BitCrush",  "Crap",       "Tremor",     "Swap",       "Autotune", "Reverb",
                                      "Possessed", "Screamer",   "Banshee",    "WitchCackle"};

}  // namespace

std::string ToString(MalusType type) {
    const int number = static_cast<int>(type);
    return number >= 0 && number < std::ssize(Names) ? std::string(Names[number]) : std::to_string(number);
}

std::optional<MalusType> MalusTypeNamed(std::string_view name) {
    const auto* const found = std::ranges::find(Names, name);
    if (found == std::end(Names)) return std::nullopt;
    return static_cast<MalusType>(found - std::begin(Names));
}

}  // namespace tovrik
