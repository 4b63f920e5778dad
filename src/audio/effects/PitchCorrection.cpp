#include "audio/effects/PitchCorrection.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "audio/AudioSampleUtils.h"
#include "audio/PitchDetector.h"
#include "engine/base/Numbers.h"

namespace tovrik {

namespace {

constexpr int AnalysisRate = 8000;
constexpr int WindowSamples = 320, HopSamples = 80;  // 40 and 10 ms at that rate
constexpr float HopSeconds = 0.01f;
constexpr int MinHertz = 70, MaxHertz = 500;
constexpr float LeastWeight = 0.05f;  // where grains hardly reach, the source itself is kept

// The rising and falling weights of a grain of two half-widths. Voices repeat few half-widths, so each is made once.
class GrainWindows {
public:
    const std::vector<float>& Of(int half) {
        auto index = static_cast<std::size_t>(half);
        if (index >= windows.size()) windows.resize(index + 1);
        std::vector<float>& window = windows[index];
        if (window.empty()) {
            window.resize(index * 2);
            for (std::size_t i = 0; i < window.size(); ++i)
                window[i] = 0.5f - 0.5f * std::cos(static_cast<float>(i) * std::numbers::pi_v<float> /
                                                   static_cast<float>(half));
        }
        return window;
    }

private:
    std::vector<std::vector<float>> windows;
};

}  // namespace

float PitchCorrection::VoicingThresholdFor(float grip) { return 0.75f - std::clamp(grip, 0.0f, 1.0f) * 0.55f; }

PitchTrack PitchCorrection::DetectPitchTrack(const AudioSamplesRef& source, float voicingThreshold) {
    PitchTrack track;
    track.hopSamples = std::max(1, AudioSampleUtils::SampleCount(source->SampleRate(), HopSeconds));
    AudioSamplesRef voice = AudioSampleUtils::Resample(source, AnalysisRate);
    if (voice->Length() < WindowSamples) return track;
    PitchDetector detector(AnalysisRate / MaxHertz, (AnalysisRate + MinHertz - 1) / MinHertz, voicingThreshold);
    track.hertz.resize(static_cast<std::size_t>((voice->Length() - WindowSamples) / HopSamples) + 1);
    for (std::size_t frame = 0; frame < track.hertz.size(); ++frame) {
        int period = detector.PeriodOf(std::span(voice->Data()).subspan(frame * HopSamples, WindowSamples));
        track.hertz[frame] = period > 0 ? static_cast<float>(AnalysisRate) / static_cast<float>(period) : 0;
    }
    return track;
}

std::vector<float> PitchCorrection::BuildCorrection(std::span<const float> hertz, int rootNote, MusicalScale scale,
                                                    float strength, float retuneSeconds) {
    std::span<const int> degrees = Degrees(scale);
    float follow = retuneSeconds > 0 ? 1 - std::exp(-HopSeconds / retuneSeconds) : 1;
    float semitones = 0;
    std::vector<float> ratios;
    ratios.reserve(hertz.size());
    for (float pitch : hertz) {
        float target = 0;  // frames without a pitch let go of the correction
        if (pitch > 0) {
            float note = 12 * std::log2(pitch / 440) + 69;
            target = Snap(note, rootNote, degrees) - note;
        }
        semitones += follow * (target * strength - semitones);
        ratios.push_back(std::exp2(semitones / 12));
    }
    return ratios;
}

float PitchCorrection::Snap(float midiNote, int rootNote, std::span<const int> degrees) {
    float relative = midiNote - static_cast<float>(rootNote);
    float octave = std::floor(relative / 12) * 12;
    float best = 0, nearest = INFINITY;
    for (int degree : degrees) {
        for (int candidate : {degree - 12, degree, degree + 12}) {
            float distance = std::abs(relative - octave - static_cast<float>(candidate));
            if (distance >= nearest) continue;
            nearest = distance;
            best = static_cast<float>(candidate);
        }
    }
    return octave + static_cast<float>(rootNote) + best;
}

AudioSamplesRef PitchCorrection::Resynthesize(const AudioSamplesRef& source, const PitchTrack& track,
                                              std::span<const float> ratios) {
    const std::vector<float>& in = source->Data();
    int length = source->Length();
    auto rate = static_cast<float>(source->SampleRate());
    const int defaultHalf = std::max(2, AudioSampleUtils::SampleCount(source->SampleRate(), 0.005f));
    const int shortest = std::max(2, source->SampleRate() / MaxHertz);
    const int longest = std::max((source->SampleRate() + MinHertz - 1) / MinHertz, shortest + 1);
    const int lastFrame = static_cast<int>(track.hertz.size()) - 1;

    GrainWindows windows;
    std::vector<float> sums(in.size()), weights(in.size());
    double readAt = 0, writeAt = 0;
    while (writeAt < length) {
        auto frame = static_cast<std::size_t>(std::clamp(static_cast<int>(readAt / track.hopSamples), 0, lastFrame));
        int half = defaultHalf;
        float ratio = 1;
        if (track.hertz[frame] > 0) {
            ratio = ratios[frame];
            half = std::clamp(RoundToInt(rate / track.hertz[frame]), shortest, longest);
        }
        const std::vector<float>& window = windows.Of(half);
        int to = static_cast<int>(writeAt) - half, from = static_cast<int>(readAt) - half;
        // The part of the grain that lies inside the sound at both places; its middle always does.
        int begin = std::max({0, -to, -from}), end = std::min({2 * half, length - to, length - from});
        const float* grain = in.data() + (from + begin);
        const float* weight = window.data() + begin;
        float* sum = sums.data() + (to + begin);
        float* total = weights.data() + (to + begin);
        for (int i = 0; i < end - begin; ++i) {
            sum[i] += weight[i] * grain[i];
            total[i] += weight[i];
        }
        writeAt += std::max(1.0f, static_cast<float>(half) / std::max(ratio, 0.1f));
        while (readAt + half <= writeAt) readAt += half;
    }
    for (std::size_t i = 0; i < in.size(); ++i) sums[i] = weights[i] > LeastWeight ? sums[i] / weights[i] : in[i];
    return AudioSamples::Make(std::move(sums), source->SampleRate());
}

}  // namespace tovrik
