#include "audio/PitchDetector.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace tovrik {

namespace {

constexpr std::size_t LagsAtOnce = 16;     // as many running sums as fit in the registers
constexpr double LeastEnergy = 1e-12;      // of a window's part that can correlate at all
constexpr float StrongShareOfBest = 0.9f;  // from here on, a shorter period is preferred

}  // namespace

PitchDetector::PitchDetector(int minLag, int maxLag, float threshold)
    : minLag(minLag), maxLag(maxLag), threshold(threshold), correlations(static_cast<std::size_t>(maxLag) + 2) {}

// Each lag's sum runs over the window in order, so it doesn't depend on how many are computed at once.
void PitchDetector::Correlate(std::span<const float> window) {
    std::size_t count = window.size(), last = std::min(static_cast<std::size_t>(maxLag), count - 1);
    samples.assign(count + last + LagsAtOnce, 0);
    std::copy(window.begin(), window.end(), samples.begin());
    head.assign(count + 1, 0);
    tail.assign(count + 1, 0);
    for (std::size_t i = 0; i < count; ++i) head[i + 1] = head[i] + samples[i] * samples[i];
    for (std::size_t i = count; i > 0; --i) tail[i - 1] = tail[i] + samples[i - 1] * samples[i - 1];

    for (auto first = static_cast<std::size_t>(minLag); first <= last; first += LagsAtOnce) {
        std::array<double, LagsAtOnce> sums{};
        for (std::size_t i = 0; i + first < count; ++i) {
            double here = samples[i];
            const double* later = &samples[i + first];
            for (std::size_t lag = 0; lag < LagsAtOnce; ++lag) sums[lag] += here * later[lag];
        }
        for (std::size_t lag = first; lag <= std::min(last, first + LagsAtOnce - 1); ++lag) {
            double before = head[count - lag], after = tail[lag];
            bool canCorrelate = before > LeastEnergy && after > LeastEnergy;
            correlations[lag] = canCorrelate ? static_cast<float>(sums[lag - first] / std::sqrt(after * before)) : 0;
        }
    }
}

int PitchDetector::PeriodOf(std::span<const float> window) {
    int last = std::min(maxLag, static_cast<int>(window.size()) - 1);
    if (last < minLag) return 0;
    Correlate(window);
    auto at = [this](int lag) { return correlations[static_cast<std::size_t>(lag)]; };
    int best = 0;
    float strongest = 0;
    for (int lag = minLag; lag <= last; ++lag) {
        if (at(lag) <= strongest) continue;
        strongest = at(lag);
        best = lag;
    }
    if (best == 0 || strongest < threshold) return 0;
    for (int lag = minLag + 1; lag < last; ++lag)
        if (at(lag) >= StrongShareOfBest * strongest && at(lag) >= at(lag - 1) && at(lag) >= at(lag + 1)) return lag;
    return best;
}

float PitchDetector::RefinedPeriod(int period) const {
    if (period <= minLag || period >= maxLag) return static_cast<float>(period);
    auto at = static_cast<std::size_t>(period);
    float before = correlations[at - 1], here = correlations[at], after = correlations[at + 1];
    float bend = before - 2 * here + after;
    float offset = std::abs(bend) > 1e-9f ? std::clamp(0.5f * (before - after) / bend, -1.0f, 1.0f) : 0;
    return static_cast<float>(period) + offset;
}

}  // namespace tovrik
