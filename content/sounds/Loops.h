#pragma once

#include "Song.h"

namespace tovrik {

// The pieces that play for minutes. Each starts where it ends.
Song WriteMenuMusic();
Song WriteHalloweenMusic();
Song WriteRoundMusic();

}  // namespace tovrik
