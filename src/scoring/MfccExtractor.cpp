#include "scoring/MfccExtractor.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "audio/AudioSampleUtils.h"

namespace tovrik {

MfccExtractor::MfccExtractor(int sampleRate, float frameSeconds, float hopSeconds, int melFilterCount,
                             int coefficientCount)
    : frameSize(std::max(16, AudioSampleUtils::SampleCount(sampleRate, frameSeconds))),
      hopSize(std::max(1, AudioSampleUtils::SampleCount(sampleRate, hopSeconds))),
      coefficientCount(coefficientCount),
      fft(NextPowerOfTwo(frameSize)),
      window(BuildHammingWindow(frameSize)),
      melFilters(BuildMelFilterBank(melFilterCount, NextPowerOfTwo(frameSize), sampleRate)),
      dctMatrix(BuildDctMatrix(coefficientCount, melFilterCount)) {
    auto fftSize = static_cast<std::size_t>(NextPowerOfTwo(frameSize));
    scratchFrame.resize(static_cast<std::size_t>(frameSize));
    scratchReal.resize(fftSize);
    scratchImaginary.resize(fftSize);
    scratchPower.resize(fftSize / 2 + 1);
    scratchMel.resize(melFilters.size());
}

std::vector<std::vector<float>> MfccExtractor::Extract(const AudioSamplesRef& samples) {
    std::vector<std::vector<float>> frames;
    if (!samples || samples->Length() < frameSize) return frames;
    std::vector<float> bright = samples->Data();  // high tones are weaker in a voice, but tell its sounds apart
    for (std::size_t i = bright.size() - 1; i > 0; --i) bright[i] -= 0.97f * bright[i - 1];

    for (int start = 0; start + frameSize <= samples->Length(); start += hopSize) {
        std::transform(window.begin(), window.end(), bright.begin() + start, scratchFrame.begin(), std::multiplies());
        fft.PowerSpectrum(scratchFrame, scratchReal, scratchImaginary, scratchPower);
        for (std::size_t i = 0; i < melFilters.size(); ++i) {
            float energy = std::inner_product(scratchPower.begin(), scratchPower.end(), melFilters[i].begin(), 0.0f);
            scratchMel[i] = std::log(std::max(energy, 1e-10f));
        }
        std::vector<float>& coefficients = frames.emplace_back();
        for (auto row = dctMatrix.begin(); row != dctMatrix.end();
             row += static_cast<std::ptrdiff_t>(scratchMel.size()))
            coefficients.push_back(std::inner_product(scratchMel.begin(), scratchMel.end(), row, 0.0f));
    }
    return frames;
}

void MfccExtractor::ApplyCepstralMeanNormalization(std::vector<std::vector<float>>& frames) {
    if (frames.empty()) return;
    for (std::size_t i = 0; i < frames[0].size(); ++i) {
        float sum = 0;
        for (const std::vector<float>& frame : frames) sum += frame[i];
        for (std::vector<float>& frame : frames) frame[i] -= sum / static_cast<float>(frames.size());
    }
}

float MfccExtractor::HertzToMel(float hertz) { return 2595 * std::log10(1 + hertz / 700); }
float MfccExtractor::MelToHertz(float mel) { return 700 * (std::pow(10.0f, mel / 2595) - 1); }

std::vector<float> MfccExtractor::BuildHammingWindow(int size) {
    std::vector<float> window(static_cast<std::size_t>(std::max(size, 0)));
    for (std::size_t i = 0; i < window.size(); ++i)
        window[i] = 0.54f - 0.46f * std::cos(2 * std::numbers::pi_v<float> * static_cast<float>(i) /
                                             static_cast<float>(size - 1));
    return window;
}

std::vector<std::vector<float>> MfccExtractor::BuildMelFilterBank(int filterCount, int fftSize, int sampleRate) {
    float highest = HertzToMel(static_cast<float>(sampleRate) / 2);
    auto edge = [&](int point) {  // as a bin
        float hertz = MelToHertz(highest * static_cast<float>(point) / static_cast<float>(filterCount + 1));
        auto bin = static_cast<int>(static_cast<float>(fftSize + 1) * hertz / static_cast<float>(sampleRate));
        return std::clamp(bin, 0, fftSize / 2);
    };
    std::vector<std::vector<float>> filters(static_cast<std::size_t>(filterCount));
    for (int i = 0; i < filterCount; ++i) {
        std::vector<float>& filter = filters[static_cast<std::size_t>(i)];
        filter.resize(static_cast<std::size_t>(fftSize) / 2 + 1);
        int left = edge(i), centre = edge(i + 1), right = edge(i + 2);
        for (int bin = left; bin < centre; ++bin)
            filter[static_cast<std::size_t>(bin)] = static_cast<float>(bin - left) / static_cast<float>(centre - left);
        for (int bin = centre; bin < right; ++bin)
            filter[static_cast<std::size_t>(bin)] =
                static_cast<float>(right - bin) / static_cast<float>(right - centre);
    }
    return filters;
}

std::vector<float> MfccExtractor::BuildDctMatrix(int coefficientCount, int filterCount) {
    std::vector<float> matrix;
    auto filters = static_cast<float>(filterCount);
    for (int i = 0; i < coefficientCount; ++i)
        for (int j = 0; j < filterCount; ++j)
            matrix.push_back(
                std::sqrt((i == 0 ? 1.0f : 2.0f) / filters) *
                std::cos(std::numbers::pi_v<float> * static_cast<float>(i) * (static_cast<float>(j) + 0.5f) / filters));
    return matrix;
}

}  // namespace tovrik
