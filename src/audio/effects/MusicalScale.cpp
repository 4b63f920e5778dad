#include "audio/effects/MusicalScale.h"

#include <array>

namespace tovrik {

std::span<const int> Degrees(MusicalScale scale) {
    static constexpr std::array chromatic = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11};
    static constexpr std::array major = {0, 2, 4, 5, 7, 9, 11};
    static constexpr std::array minor = {0, 2, 3, 5, 7, 8, 10};
    static constexpr std::array minorPentatonic = {0, 3, 5, 7, 10};
    static constexpr std::array majorPentatonic = {0, 2, 4, 7, 9};
    static constexpr std::array minorTriad = {0, 3, 7};
    static constexpr std::array fifths = {0, 7};
    switch (scale) {
        case MusicalScale::Major: return major;
        case MusicalScale::Minor: return minor;
        case MusicalScale::MinorPentatonic: return minorPentatonic;
        case MusicalScale::MajorPentatonic: return majorPentatonic;
        case MusicalScale::MinorTriad: return minorTriad;
        case MusicalScale::Fifths: return fifths;
        case MusicalScale::Chromatic: break;
    }
    return chromatic;
}

std::string ToString(MusicalScale scale) {
    constexpr std::array names = {"Chromatic",       "Major",      "Minor", "MinorPentatonic",
                                  "MajorPentatonic", "MinorTriad", "Fifths"};
    auto number = static_cast<std::size_t>(scale);
    return number < names.size() ? names[number] : std::to_string(static_cast<int>(scale));
}

}  // namespace tovrik
