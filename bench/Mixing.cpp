// Forty sources sounding at once: processor time for one second of sound, beside a bare mixing loop.
#include <benchmark/benchmark.h>
#include <cmath>

#include "engine/sound/AudioSource.h"

using namespace tovrik;

namespace {

constexpr int Sources = 40, Rate = AudioMixer::OutputRate();

AudioClipRef Noise(int rate) {
    std::vector<float> samples(std::size_t(rate) * 2);
    for (std::size_t i = 0; i < samples.size(); ++i) samples[i] = 0.02f * std::sin(float(i * i % 10'007));
    return std::make_shared<AudioClip>("noise", std::move(samples), 2, rate);
}

void MixedSources(benchmark::State& state) {
    World scene;
    AudioMixer::Reset();
    const auto clip = Noise(int(state.range(0)));
    for (int i = 0; i < Sources; ++i) {
        auto* source = scene.scene->AddChild("Source")->Add<AudioSource>();
        source->SetClip(clip);
        source->SetLoop(true);
        source->SetGroup(AudioGroup(i % 5));
        source->Play();
    }
    std::vector<float> out(512 * 2);
    for (auto _ : state)
        for (int done = 0; done < Rate; done += 512) AudioMixer::Render(out.data(), 512);
}

void BareLoop(benchmark::State& state) {
    const auto clip = Noise(Rate);
    std::vector<float> out(512 * 2);
    for (auto _ : state)
        for (std::size_t done = 0; done + 512 <= Rate; done += 512) {
            std::ranges::fill(out, 0.0f);
            for (int source = 0; source < Sources; ++source)
                for (std::size_t i = 0; i < out.size(); ++i) out[i] += clip->samples[2 * done + i] * 0.5f;
            benchmark::DoNotOptimize(out.data());
        }
}

}  // namespace

BENCHMARK(MixedSources)
    ->Name("Sound: 40 sources, a second of sound")
    ->ArgName("Hz")
    ->Arg(48'000)
    ->Arg(44'100)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(BareLoop)->Name("Sound: bare mixing loop, a second of sound")->Unit(benchmark::kMillisecond);
