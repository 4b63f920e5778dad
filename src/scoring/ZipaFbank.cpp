#include "scoring/ZipaFbank.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "scoring/Fft.h"

namespace tovrik {

namespace {

constexpr double Preemph = 0.97;
constexpr double Eps = 1.1920929e-07;  // the floor of every band
constexpr double LowestHertz = 20, HighestHertz = 7600, HertzPerBin = 16000.0 / ZipaFbank::FftSize;

double Mel(double hertz) { return 1127 * std::log(1 + hertz / 700); }

struct Band {
    std::size_t firstBin = 0;
    std::vector<double> weights;  // of the bins from there on that count at all
};

struct Tables {
    Fft<double> fft{ZipaFbank::FftSize};
    std::array<double, ZipaFbank::Length> window;
    std::array<Band, ZipaFbank::Bins> bands;

    // One frame without its constant part, with its high tones raised and its ends faded, followed by zeros.
    void Window(const double* samples, std::array<double, ZipaFbank::FftSize>& frame) const {
        std::array<double, 4> sums{};
        for (std::size_t i = 0; i < ZipaFbank::Length; ++i) sums[i % sums.size()] += samples[i];
        const double mean = (sums[0] + sums[1] + sums[2] + sums[3]) / ZipaFbank::Length;
        frame[0] = (1 - Preemph) * (samples[0] - mean) * window[0];
        for (std::size_t i = 1; i < ZipaFbank::Length; ++i)
            frame[i] = (samples[i] - mean - Preemph * (samples[i - 1] - mean)) * window[i];
        std::fill(frame.begin() + ZipaFbank::Length, frame.end(), 0.0);
    }

    void WriteBands(const std::array<double, ZipaFbank::FftSize>& powers, float* features) const {
        for (const Band& band : bands) {
            double energy = 0;
            for (std::size_t i = 0; i < band.weights.size(); ++i) energy += band.weights[i] * powers[band.firstBin + i];
            *features++ = static_cast<float>(std::log(std::max(energy, Eps)));
        }
    }

    Tables() {
        for (std::size_t i = 0; i < window.size(); ++i) {
            double turn = 2 * std::numbers::pi * static_cast<double>(i) / (ZipaFbank::Length - 1);
            window[i] = std::pow(0.5 - 0.5 * std::cos(turn), 0.85);
        }
        const double lowest = Mel(LowestHertz), step = (Mel(HighestHertz) - lowest) / (ZipaFbank::Bins + 1);
        for (std::size_t i = 0; i < bands.size(); ++i) {
            double left = lowest + static_cast<double>(i) * step, centre = left + step, right = centre + step;
            for (std::size_t bin = 0; bin < ZipaFbank::FftSize / 2; ++bin) {
                double mel = Mel(static_cast<double>(bin) * HertzPerBin);
                double weight = std::min((mel - left) / (centre - left), (right - mel) / (right - centre));
                if (weight <= 0) continue;
                if (bands[i].weights.empty()) bands[i].firstBin = bin;
                bands[i].weights.push_back(weight);
            }
        }
    }
};

// From the transform of two real frames to the power of each, in the lower half of the bins.
void SplitPowers(std::array<double, ZipaFbank::FftSize>& real, std::array<double, ZipaFbank::FftSize>& imaginary) {
    for (std::size_t i = 0; i < ZipaFbank::FftSize / 2; ++i) {
        const std::size_t mirror = (ZipaFbank::FftSize - i) % ZipaFbank::FftSize;
        double firstReal = real[i] + real[mirror], firstImaginary = imaginary[i] - imaginary[mirror];
        double secondReal = imaginary[i] + imaginary[mirror], secondImaginary = real[mirror] - real[i];
        real[i] = (firstReal * firstReal + firstImaginary * firstImaginary) / 4;
        imaginary[i] = (secondReal * secondReal + secondImaginary * secondImaginary) / 4;
    }
}

// The sound continued beyond both ends by its own reflection, so that the frames lie centred on their moments.
std::vector<double> Reflected(std::span<const float> x) {
    constexpr std::size_t before = (ZipaFbank::Length - ZipaFbank::Shift) / 2;
    const std::size_t after = ZipaFbank::Length / 2 - (x.size() + ZipaFbank::Shift / 2) % ZipaFbank::Shift;
    std::vector<double> padded;
    padded.reserve(before + x.size() + after);
    padded.insert(padded.end(), x.rend() - before, x.rend());
    padded.insert(padded.end(), x.begin(), x.end());
    padded.insert(padded.end(), x.rbegin(), x.rbegin() + static_cast<std::ptrdiff_t>(after));
    return padded;
}

}  // namespace

std::vector<float> ZipaFbank::Compute(std::span<const float> x) {
    if (x.size() < Length) return {};
    static const Tables tables;
    const std::vector<double> sound = Reflected(x);
    const std::size_t frames = (x.size() + Shift / 2) / Shift;
    std::vector<float> features(frames * Bins);
    // One transform serves two frames: the second travels in the imaginary part and is told apart by its symmetry.
    std::array<double, FftSize> first, second;
    for (std::size_t frame = 0; frame < frames; frame += 2) {
        const bool isPair = frame + 1 < frames;
        tables.Window(&sound[frame * Shift], first);
        if (isPair)
            tables.Window(&sound[(frame + 1) * Shift], second);
        else
            second.fill(0);
        tables.fft.Transform(first, second);
        SplitPowers(first, second);
        tables.WriteBands(first, &features[frame * Bins]);
        if (isPair) tables.WriteBands(second, &features[(frame + 1) * Bins]);
    }
    return features;
}

}  // namespace tovrik
