// Small sounds made from arithmetic, for the tests of what is done to them.
#pragma once
#include <cmath>
#include <cstdint>
#include <numbers>
#include <vector>

#include "audio/AudioSamples.h"

namespace tovrik {

inline constexpr int TakeRate = 16000;  // what the recorder delivers

inline AudioSamplesRef Sound(std::vector<float> data, int rate = TakeRate) {
    return AudioSamples::Make(std::move(data), rate);
}
inline AudioSamplesRef Constant(float value, int count, int rate = TakeRate) {
    return Sound(std::vector<float>(static_cast<std::size_t>(count), value), rate);
}

template <class F> AudioSamplesRef Wave(float seconds, F sampleAt, int rate = TakeRate) {
    std::vector<float> data(static_cast<std::size_t>(seconds * static_cast<float>(rate)));
    for (std::size_t i = 0; i < data.size(); ++i) data[i] = static_cast<float>(sampleAt(static_cast<double>(i) / rate));
    return Sound(std::move(data), rate);
}
inline AudioSamplesRef Sine(double hertz, float seconds, float level = 0.5f, int rate = TakeRate) {
    return Wave(seconds, [=](double t) { return level * std::sin(2 * std::numbers::pi * hertz * t); }, rate);
}
inline AudioSamplesRef Noise(float seconds, float level = 0.5f, std::uint32_t seed = 1, int rate = TakeRate) {
    return Wave(
        seconds,
        [=](double) mutable {
            seed = seed * 1664525 + 1013904223;
            return level * (static_cast<double>(seed >> 8) / (1 << 23) - 1);
        },
        rate);
}

}  // namespace tovrik
