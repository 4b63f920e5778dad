// The one audio value of the game: mono samples with their rate. Made once, shared, never changed afterwards, so any
// thread may read it and "the same sound" is the same object.
#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/sound/AudioClip.h"

namespace tovrik {

class AudioSamples;
using AudioSamplesRef = std::shared_ptr<const AudioSamples>;

class AudioSamples {
public:
    AudioSamples(std::vector<float> data, int sampleRate)
        : data(std::move(data)), sampleRate(sampleRate < 2 ? 1 : sampleRate) {}

    const std::vector<float>& Data() const { return data; }  // nominally -1 to 1; values outside are kept
    int SampleRate() const { return sampleRate; }
    bool IsEmpty() const { return data.empty(); }
    int Length() const { return static_cast<int>(data.size()); }
    float Duration() const { return static_cast<float>(Length()) / static_cast<float>(sampleRate); }  // seconds

    static AudioSamplesRef Make(std::vector<float> data, int sampleRate) {
        return std::make_shared<const AudioSamples>(std::move(data), sampleRate);
    }
    static AudioSamplesRef FromClip(const AudioClipRef& clip);  // none gives empty samples at 44100 Hz
    AudioClipRef ToClip(std::string name) const;                // one channel, one frame at least

private:
    std::vector<float> data;
    int sampleRate;
};

}  // namespace tovrik
