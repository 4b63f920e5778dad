#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Samples.h"

namespace tovrik {

struct Effect {
    std::string name;  // of the resource below "Audio/"
    double loudness;   // small sounds that are heard all the time are softer
    std::function<Samples()> make;
    bool isLoop = false;  // its end leads into its start
};

// Every short sound of the game, made of numbers alone.
std::vector<Effect> ListEffects();

}  // namespace tovrik
