// Mel-frequency cepstral coefficients: a classic description of a sound's timbre, some numbers for every 10 ms. An
// extractor reuses its buffers, so it serves one thread at a time.
#pragma once
#include <span>
#include <vector>

#include "audio/AudioSamples.h"
#include "scoring/Fft.h"

namespace tovrik {

class MfccExtractor {
public:
    static constexpr int DefaultCoefficientCount = 13;

    explicit MfccExtractor(int sampleRate, float frameSeconds = 0.025f, float hopSeconds = 0.01f,
                           int melFilterCount = 26, int coefficientCount = DefaultCoefficientCount);
    int CoefficientCount() const { return coefficientCount; }

    // One list a frame; none for a sound shorter than one. The samples must have the extractor's rate.
    std::vector<std::vector<float>> Extract(const AudioSamplesRef& samples);

    // Takes each coefficient's mean over all frames away, and with it the sound of the microphone.
    static void ApplyCepstralMeanNormalization(std::vector<std::vector<float>>& frames);

    static float HertzToMel(float hertz);
    static float MelToHertz(float mel);
    static std::vector<float> BuildHammingWindow(int size);
    static std::vector<std::vector<float>> BuildMelFilterBank(int filterCount, int fftSize, int sampleRate);
    static std::vector<float> BuildDctMatrix(int coefficientCount, int filterCount);  // row after row

private:
    int frameSize, hopSize, coefficientCount;
    Fft<float> fft;
    std::vector<float> window;
    std::vector<std::vector<float>> melFilters;
    std::vector<float> dctMatrix;
    std::vector<float> scratchFrame, scratchReal, scratchImaginary, scratchPower, scratchMel;
};

}  // namespace tovrik
