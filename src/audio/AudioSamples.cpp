#include "audio/AudioSamples.h"

#include "audio/AudioSampleUtils.h"

namespace tovrik {

AudioSamplesRef AudioSamples::FromClip(const AudioClipRef& clip) {
    if (!clip) return Make({}, 44100);
    return Make(AudioSampleUtils::ToMono(clip->samples, clip->channels), clip->rate);
}

AudioClipRef AudioSamples::ToClip(std::string name) const {
    return std::make_shared<const AudioClip>(std::move(name), data.empty() ? std::vector<float>(1) : data, 1,
                                             sampleRate);
}

}  // namespace tovrik
