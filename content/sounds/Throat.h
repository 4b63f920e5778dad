#pragma once

#include <cstdint>

#include "Samples.h"

namespace tovrik {

using Curve = std::vector<double>;  // evenly spread over the sound

// A voice: a buzzing source through three resonances, as in a throat. It laughs, screams and burps.
struct Throat {
    double seconds;
    Curve pitch;              // Hz
    Curve loudness;           // 0 to 1
    Curve low, middle, high;  // the resonances in Hz
    // From 0 to 1: how much the pulses differ, how much of the sound is air, how much it growls.
    double unsteadiness = 0, breath = 0, roughness = 0;
    int syllables = 0;  // a laugh closes the throat this often
    uint32_t seed = 7;
};
Samples Voice(const Throat& throat);

}  // namespace tovrik
