// The scales that a voice can be tuned to, as semitones above the root note.
#pragma once
#include <span>
#include <string>

namespace tovrik {

enum class MusicalScale : int {  // NOLINT(performance-enum-size): settings hold it as a number
    Chromatic = 0,
    Major = 1,
    Minor = 2,
    MinorPentatonic = 3,
    MajorPentatonic = 4,
    MinorTriad = 5,
    Fifths = 6,
};

std::span<const int> Degrees(MusicalScale scale);  // any other value is chromatic
std::string ToString(MusicalScale scale);          // the member's name, or its number

}  // namespace tovrik
