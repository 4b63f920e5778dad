// A made-up voice to talk into microphones with.
#pragma once
#include <cmath>
#include <numbers>
#include <random>
#include <vector>

#include "engine/net/VoiceCodec.h"

namespace tovrik {

// Something like speech, never twice the same: words of voiced sound whose pitch wanders, with pauses in between.
inline std::vector<float> MakeSpeech(double seconds, unsigned seed = 1) {
    std::mt19937 random(seed);
    auto draw = [&](double from, double to) { return std::uniform_real_distribution<>(from, to)(random); };
    std::vector<float> sound;
    const auto count = std::size_t(seconds * VoiceRate);
    double phase = 0;
    while (sound.size() < count) {
        const int length = int(draw(0.12, 0.35) * VoiceRate);
        const double from = draw(100, 180), to = draw(100, 180), formant = draw(400, 900), higher = draw(1200, 2400);
        for (int i = 0; i < length; ++i) {
            const double part = double(i) / length, pitch = from + (to - from) * part;
            phase += pitch / VoiceRate;
            double value = 0;
            for (int harmonic = 1; harmonic * pitch < 3500; ++harmonic) {
                const double at = harmonic * pitch;
                const double level = std::exp(-std::pow((at - formant) / 250, 2)) +
                                     0.4 * std::exp(-std::pow((at - higher) / 300, 2)) + 0.05;
                value += level * std::sin(2 * std::numbers::pi * harmonic * phase);
            }
            sound.push_back(float(0.15 * value * std::sin(std::numbers::pi * part)));
        }
        if (draw(0, 1) < 0.2) sound.insert(sound.end(), std::size_t(draw(0.2, 0.9) * VoiceRate), 0.0f);
    }
    sound.resize(count);
    return sound;
}

}  // namespace tovrik
