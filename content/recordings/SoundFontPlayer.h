#pragma once

#include "sounds/Song.h"

namespace tovrik {

// Plays a song on the recorded instruments of a sound font and returns its left and right side.
std::vector<Samples> PlaySoundFont(const Song& song, const std::string& soundFont);

}  // namespace tovrik
