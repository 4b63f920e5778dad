// Any bytes as a sound file, as a WAV and as a take.
#include <algorithm>
#include <cmath>

#include "audio/AudioSampleUtils.h"
#include "audio/TakeCodec.h"
#include "audio/WavCodec.h"
#include "engine/sound/AudioClip.h"
#include "tests/fuzz/Fuzz.h"

namespace tovrik {

void Try(std::span<const std::uint8_t> input) {
    const auto isFinite = [](const std::vector<float>& samples) {
        return std::ranges::all_of(samples, [](float x) { return std::isfinite(x); });
    };
    std::string error;
    const AudioClipRef clip = DecodeAudio(input, "outside", &error);
    Demand(clip || !error.empty(), "a failure has a reason");
    if (clip) {
        Demand(clip->rate >= 1'000 && clip->rate <= 384'000 && clip->channels > 0, "rate and channels are sensible");
        Demand(clip->samples.size() <= 100'000'000 && isFinite(clip->samples), "samples are sensible");
    }

    const AudioSamplesRef wav = WavCodec::Decode(input), take = TakeCodec::Decode(input);
    for (const AudioSamplesRef& sound : {wav, take}) {
        if (!sound || sound->IsEmpty()) continue;
        Demand(isFinite(sound->Data()), "samples are finite");
        const ByteList written = WavCodec::Encode(sound);
        Demand(WavCodec::Encode(WavCodec::Decode(written)).size() == written.size(), "a WAV keeps its length");
        const ByteList sent = TakeCodec::Encode(sound);
        const AudioSamplesRef heard = TakeCodec::Decode(sent);
        Demand(heard && heard->Length() == sound->Length(), "a take keeps its length");
        if (const AudioSamplesRef accepted = AudioSampleUtils::AcceptPeerTake(sound)) {
            const AudioSamplesRef played = AudioSampleUtils::Resample(accepted, 44'100);
            Demand(isFinite(AudioSampleUtils::NormalizeLoudness(played, 0.1f, 0.9f, 10)->Data()), "loudness is finite");
            AudioSampleUtils::TrimSilence(played, 0.01f, 512);
        }
    }
}

}  // namespace tovrik
