#include "Mastering.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <numbers>

namespace tovrik {

namespace {

using std::numbers::pi;
using Sides = std::vector<Samples>;

// What the filters and the levelling hear before the loop's start: its own end. And its start after the end.
constexpr size_t After = SampleRate, Before = 3 * After;

Samples Unroll(const Samples& loop) {
    Samples longer(Before + loop.size() + After);
    for (size_t i = 0; i < longer.size(); ++i)
        longer[i] = loop[(i + loop.size() * (1 + Before / loop.size()) - Before) % loop.size()];
    return longer;
}

Samples RollUp(const Samples& longer) { return {longer.begin() + Before, longer.end() - After}; }

// Forwards and backwards, so that nothing is delayed and what it takes away is exactly the rest.
Samples KeepBelow(double hertz, const Samples& sound) {
    Samples low = LowPass(sound, hertz);
    std::ranges::reverse(low);
    low = LowPass(low, hertz);
    std::ranges::reverse(low);
    return low;
}

Samples Subtract(Samples from, const Samples& sound) {
    for (size_t i = 0; i < from.size(); ++i) from[i] -= sound[i];
    return from;
}

// The highest value of all sides around each sample, also between the samples, where a loudspeaker finds it.
Samples FindPeaks(const Sides& sides) {
    constexpr size_t reach = 6, steps = 4;
    std::array<std::array<float, 2 * reach>, steps> weights{};
    for (size_t step = 0; step < steps; ++step)
        for (size_t k = 0; k < 2 * reach; ++k) {
            const double distance = double(k) - (reach - 1) - double(step) / steps;
            const double window = 0.5 + 0.5 * std::cos(pi * distance / reach);
            weights[step][k] = float(distance == 0 ? 1 : window * std::sin(pi * distance) / (pi * distance));
        }
    Samples peaks(sides[0].size());
    for (const Samples& side : sides)
        for (size_t i = reach; i + reach < side.size(); ++i)
            for (const auto& weight : weights) {
                float value = 0;
                for (size_t k = 0; k < 2 * reach; ++k) value += weight[k] * side[i + k - (reach - 1)];
                peaks[i] = std::max(peaks[i], std::abs(value));
            }
    return peaks;
}

// How much of each sample may stay: it sinks before a peak and comes back slowly after it.
Samples FindGains(const Samples& peaks, float ceiling) {
    constexpr size_t ahead = SampleRate / 250;  // 4 ms
    constexpr float recovery = 1 / (0.15f * SampleRate);
    Samples held(peaks.size() + ahead, 1.0f), gains(peaks.size());
    std::deque<size_t> highest;  // places of falling peaks within reach
    float gain = 1;
    for (size_t i = 0; i < held.size(); ++i) {
        if (i < peaks.size()) {
            while (!highest.empty() && peaks[highest.back()] <= peaks[i]) highest.pop_back();
            highest.push_back(i);
        }
        while (!highest.empty() && highest.front() + ahead < i) highest.pop_front();
        const float peak = highest.empty() ? 0 : peaks[highest.front()];
        held[i] = gain = std::min(peak > ceiling ? ceiling / peak : 1, gain + recovery);
    }
    // `held` is low from each peak on; its mean over the reach ahead is a slope that ends there.
    double sum = 0;
    for (size_t i = 0; i < held.size(); ++i) {
        sum += held[i];
        if (i < ahead) continue;
        gains[i - ahead] = float(sum / (ahead + 1));
        sum -= held[i - ahead];
    }
    return gains;
}

// Softens what is louder than the band's usual level, then single strokes that stand out by more than a factor.
void Even(Sides& band, double highestStroke) {
    constexpr double ratio = 2, attackSeconds = 0.015, releaseSeconds = 0.18;
    auto power = [&](size_t i) {
        double sum = 0;
        for (const Samples& side : band) sum += double(side[i]) * side[i];
        return sum;
    };
    double usual = 1e-12;
    for (size_t i = 0; i < band[0].size(); ++i) usual += power(i) / double(band[0].size());
    const double attack = 1 - std::exp(-1 / (attackSeconds * SampleRate)),
                 release = 1 - std::exp(-1 / (releaseSeconds * SampleRate));
    double level = usual;
    for (size_t i = 0; i < band[0].size(); ++i) {
        const double now = power(i);
        level += (now > level ? attack : release) * (now - level);
        if (level <= usual) continue;
        const float gain = float(std::pow(usual / level, 0.5 * (1 - 1 / ratio)));
        for (Samples& side : band) side[i] *= gain;
    }
    // Otherwise one shaker would push the bass away when the sum is limited.
    Samples peaks(band[0].size());
    for (const Samples& side : band)
        for (size_t i = 0; i < side.size(); ++i) peaks[i] = std::max(peaks[i], std::abs(side[i]));
    const Samples gains = FindGains(peaks, float(highestStroke * std::sqrt(usual)));
    for (Samples& side : band)
        for (size_t i = 0; i < side.size(); ++i) side[i] *= gains[i];
}

}  // namespace

void MasterLoop(Sides& sides, double loudness) {
    constexpr double lowest = 32, lowBand = 200, highBand = 2800;  // Hz
    constexpr float ceiling = 0.74f;                               // -2.6 dB: encoding adds a little
    Sides low, middle, high, sum;
    for (const Samples& side : sides) {
        const Samples whole = Unroll(side);
        const Samples clean = Subtract(whole, KeepBelow(lowest, whole)), belowHigh = KeepBelow(highBand, clean);
        low.push_back(KeepBelow(lowBand, clean));
        middle.push_back(Subtract(belowHigh, low.back()));
        high.push_back(Subtract(clean, belowHigh));
    }
    Even(low, 2.5);
    Even(middle, 4);
    Even(high, 1.8);  // short strokes, which the ear hardly misses
    for (size_t side = 0; side < sides.size(); ++side) {
        sum.push_back(low[side]);
        for (size_t i = 0; i < sum[side].size(); ++i) sum[side][i] += middle[side][i] + high[side][i];
    }

    // Limiting takes loudness away, so what was lost is added until the sum is right.
    const Samples peaks = FindPeaks(sum);
    double decibels = loudness - MeasureLoudness(sum, LoudnessOf::Whole);
    for (int pass = 0; pass < 6; ++pass) {
        const float gain = float(std::pow(10, decibels / 20));
        const Samples gains = FindGains(peaks, ceiling / gain);
        for (size_t side = 0; side < sides.size(); ++side) {
            Samples limited = sum[side];
            for (size_t i = 0; i < limited.size(); ++i) limited[i] *= gain * gains[i];
            sides[side] = RollUp(limited);
        }
        decibels += loudness - MeasureLoudness(sides, LoudnessOf::Whole);
    }
}

}  // namespace tovrik
