#pragma once

#include "Samples.h"

namespace tovrik {

// As loud as music is sold, so that the music's volume in the settings means what players are used to.
inline constexpr double MusicLoudness = -11.5;  // LUFS

// Brings the sides of a loop to a loudness: evens out the low, middle and high sounds, each for itself, then holds
// the peaks below -1 dB, also between the samples and after encoding. The end still leads into the start.
void MasterLoop(std::vector<Samples>& sides, double loudness = MusicLoudness);

}  // namespace tovrik
