#pragma once

#include "Song.h"

namespace tovrik {

// Plays a song on simple instruments of our own and returns its left and right side.
// What still sounds at the end of a loop goes on at its start, so a loop has no seam.
std::vector<Samples> Synthesise(const Song& song);

// One stroke on a drum.
Samples SynthesiseDrum(int drum);

}  // namespace tovrik
