// Takes: codecs, penalty effects and scoring, each beside the least that its step costs. A round of each bench handles
// one take of 4 s, so "at least 1000 times real time" reads "at most 4 ms"; `realtime` says it directly.
#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <fftw3.h>
#include <numbers>

#include "Measure.h"
#include "audio/AudioSampleUtils.h"
#include "audio/TakeCodec.h"
#include "audio/WavCodec.h"
#include "audio/effects/MalusEffects.h"
#include "audio/effects/MalusSettings.h"
#include "scoring/Dtw.h"
#include "scoring/ImitationScorer.h"
#include "scoring/ZipaFbank.h"

namespace tovrik {
namespace {

constexpr int Rate = 16000;
constexpr float Seconds = 4;

// A voice-like take: a gliding tone with overtones, syllables and some breath.
AudioSamplesRef Take(double hertz = 180, int rate = Rate) {
    std::vector<float> data(static_cast<std::size_t>(Seconds * static_cast<float>(rate)));
    double phase = 0;
    std::uint32_t noise = 1;
    for (std::size_t i = 0; i < data.size(); ++i) {
        double t = static_cast<double>(i) / rate;
        phase += 2 * std::numbers::pi * hertz * (1 + 0.2 * std::sin(3 * t)) / rate;
        noise = noise * 1664525 + 1013904223;
        double tone = std::sin(phase) + 0.5 * std::sin(2 * phase) + 0.25 * std::sin(5 * phase);
        double syllable = 0.6 + 0.4 * std::sin(12 * t);
        data[i] = static_cast<float>(0.3 * tone * syllable + 0.01 * (static_cast<double>(noise) / (1U << 31) - 1));
    }
    return AudioSamples::Make(std::move(data), rate);
}

template <class F> void MeasureTake(benchmark::State& state, F work) {
    Measure(state, work);
    state.counters["realtime"] =
        benchmark::Counter(Seconds * static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}

// ---- Samples and codecs ----

void CopyFloor(benchmark::State& state) {  // one pass over a take, into memory of its own
    const AudioSamplesRef take = Take();
    MeasureTake(state, [&] {
        std::vector<float> out(take->Data().size());
        for (std::size_t i = 0; i < out.size(); ++i) out[i] = take->Data()[i] * 0.5f;
        benchmark::DoNotOptimize(out);
    });
}
BENCHMARK(CopyFloor);

void Resample48To16(benchmark::State& state) {
    const AudioSamplesRef take = Take(180, 48000);
    MeasureTake(state, [&] { benchmark::DoNotOptimize(AudioSampleUtils::Resample(take, Rate)); });
}
BENCHMARK(Resample48To16);

void WavEncode(benchmark::State& state) {
    const AudioSamplesRef take = Take();
    MeasureTake(state, [&] { benchmark::DoNotOptimize(WavCodec::Encode(take)); });
}
BENCHMARK(WavEncode);

void WavDecode(benchmark::State& state) {
    const ByteList wav = WavCodec::Encode(Take());
    MeasureTake(state, [&] { benchmark::DoNotOptimize(WavCodec::Decode(wav)); });
}
BENCHMARK(WavDecode);

// Each sample of the format waits for the one before: an addition, two limits and a look into a table.
void AdpcmFloor(benchmark::State& state) {
    const ByteList payload = TakeCodec::Encode(Take());
    std::array<std::array<int, 16>, 89> deltas{};
    for (int i = 0; i < 89 * 16; ++i) deltas[std::size_t(i / 16)][std::size_t(i % 16)] = (i % 16 - 7) * (i / 16);
    MeasureTake(state, [&] {
        std::vector<float> out((payload.size() - 12) * 2);
        int predictor = 0, index = 0;
        for (std::size_t i = 0; i < out.size(); ++i) {
            int code = payload[12 + i / 2] >> (i % 2 * 4) & 15;
            predictor = std::clamp(predictor + deltas[std::size_t(index)][std::size_t(code)], -32768, 32767);
            index = std::clamp(index + (code & 4 ? 2 : -1), 0, 88);
            out[i] = static_cast<float>(predictor) / 32768;
        }
        benchmark::DoNotOptimize(out);
    });
}
BENCHMARK(AdpcmFloor);

void TakeEncode(benchmark::State& state) {
    const AudioSamplesRef take = Take();
    MeasureTake(state, [&] { benchmark::DoNotOptimize(TakeCodec::Encode(take)); });
}
BENCHMARK(TakeEncode);

void TakeDecode(benchmark::State& state) {
    const ByteList payload = TakeCodec::Encode(Take());
    MeasureTake(state, [&] { benchmark::DoNotOptimize(TakeCodec::Decode(payload)); });
}
BENCHMARK(TakeDecode);

// ---- Penalty effects: their floor is CopyFloor ----

void Effect(benchmark::State& state, MalusType type) {
    MalusSettings::SetCurrent({});
    const AudioSamplesRef take = Take();
    MeasureTake(state, [&] { benchmark::DoNotOptimize(MalusEffects::Apply(take, type, 0.7f)); });
}
BENCHMARK_CAPTURE(Effect, Saturation, MalusType::Saturation);
BENCHMARK_CAPTURE(Effect, PitchShift, MalusType::PitchShift);
BENCHMARK_CAPTURE(Effect, Cutouts, MalusType::Cutouts);
BENCHMARK_CAPTURE(Effect, Echo, MalusType::Echo);
BENCHMARK_CAPTURE(Effect, PartialMute, MalusType::PartialMute);
BENCHMARK_CAPTURE(Effect, BitCrush, MalusType::BitCrush);
BENCHMARK_CAPTURE(Effect, Tremor, MalusType::Tremor);
BENCHMARK_CAPTURE(Effect, Autotune, MalusType::Autotune);
BENCHMARK_CAPTURE(Effect, Reverb, MalusType::Reverb);
BENCHMARK_CAPTURE(Effect, Possessed, MalusType::Possessed);
BENCHMARK_CAPTURE(Effect, Banshee, MalusType::Banshee);

void Overlays(benchmark::State& state) {
    const AudioSamplesRef take = Take();
    const std::vector<AudioClipRef> laughs = {Take(400, 44100)->ToClip("Laugh")};
    MeasureTake(state, [&] { benchmark::DoNotOptimize(MalusEffects::WitchCackle(take, laughs, 2, 0.2f, 0.7f)); });
}
BENCHMARK(Overlays);

// ---- Scoring ----

// The autocorrelations of 400 windows of two sounds by the fastest transform there is, there and back.
void ScoringFloor(benchmark::State& state) {
    std::vector<double> window(512);
    std::vector<std::complex<double>> spectrum(257);
    auto* bins = reinterpret_cast<fftw_complex*>(spectrum.data());
    fftw_plan there = fftw_plan_dft_r2c_1d(512, window.data(), bins, FFTW_MEASURE);
    fftw_plan back = fftw_plan_dft_c2r_1d(512, bins, window.data(), FFTW_MEASURE);
    const AudioSamplesRef take = Take();
    Measure(state, [&] {
        for (std::size_t frame = 0; frame < 800; ++frame) {
            std::ranges::fill(window, 0);
            std::copy_n(take->Data().begin() + std::ptrdiff_t(frame % 400) * 80, 320, window.begin());
            fftw_execute(there);
            for (std::complex<double>& bin : spectrum) bin = std::norm(bin);
            fftw_execute(back);
            benchmark::DoNotOptimize(window.data());
        }
    });
    fftw_destroy_plan(there);
    fftw_destroy_plan(back);
}
BENCHMARK(ScoringFloor)->Unit(benchmark::kMillisecond);

void Scoring(benchmark::State& state) {
    const AudioSamplesRef reference = Take(), attempt = Take(210);
    Measure(state, [&] { benchmark::DoNotOptimize(ImitationScorer::Score(reference, attempt)); });
}
BENCHMARK(Scoring)->Unit(benchmark::kMillisecond);

VoiceProfile Profile(double hertz) {
    VoiceProfile profile = VoiceProfile::Extract(Take(hertz), *ScoringSettings::Default());
    profile.frames.resize(400);
    return profile;
}

void AlignmentFloor(benchmark::State& state) {  // the path alone, through distances that cost nothing
    const std::vector<float> distances(400, 0.25f);
    Measure(state, [&] {
        benchmark::DoNotOptimize(Dtw::NormalizedCostByRows(400, 400, 0.25f, [&](int, int from, int to, float* out) {
            std::copy(distances.begin() + from, distances.begin() + to, out + from);
        }));
    });
}
BENCHMARK(AlignmentFloor)->Unit(benchmark::kMicrosecond);

void Alignment(benchmark::State& state) {
    const VoiceProfile reference = Profile(180), attempt = Profile(210);
    Measure(state, [&] {
        benchmark::DoNotOptimize(ImitationScorer::AlignmentCost(reference, attempt, *ScoringSettings::Default()));
    });
}
BENCHMARK(Alignment)->Unit(benchmark::kMicrosecond);

void LogMelFloor(benchmark::State& state) {  // a frame's transform and its 80 logarithms
    std::vector<double> window(512, 0.5);
    std::vector<std::complex<double>> spectrum(257);
    fftw_plan plan =
        fftw_plan_dft_r2c_1d(512, window.data(), reinterpret_cast<fftw_complex*>(spectrum.data()), FFTW_MEASURE);
    std::ranges::fill(window, 0.5);
    Measure(state, [&] {
        fftw_execute(plan);
        for (std::size_t i = 0; i < 80; ++i) benchmark::DoNotOptimize(std::log(1 + std::norm(spectrum[i])));
    });
    fftw_destroy_plan(plan);
}
BENCHMARK(LogMelFloor);

void LogMelFrame(benchmark::State& state) {
    const AudioSamplesRef take = Take();
    const double frames = static_cast<double>(ZipaFbank::Compute(take->Data()).size()) / ZipaFbank::Bins;
    Measure(state, [&] { benchmark::DoNotOptimize(ZipaFbank::Compute(take->Data())); });
    state.counters["frame"] = benchmark::Counter(frames * static_cast<double>(state.iterations()),
                                                 benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
BENCHMARK(LogMelFrame);

}  // namespace
}  // namespace tovrik
