// The live form of the Saturation penalty: instead of a rendered take, two values of the mixer's voice group while the
// take plays.
#pragma once
#include <span>
#include <string_view>

#include "gameplay/MalusType.h"

namespace tovrik {

class MalusMixer {
public:
    static constexpr std::string_view SaturationParameter = "VoiceSaturation", GainParameter = "VoiceGain";

    static bool Handles(MalusType type);                       // then nothing is rendered for it
    static void Apply(std::span<const MalusApplied> maluses);  // for a take about to play
    static void Clear();                                       // after it, or when a turn is broken off
};

}  // namespace tovrik
