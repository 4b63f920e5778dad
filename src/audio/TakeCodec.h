// The compact form in which sound travels between peers: "TTK1", rate and count, then 4-bit IMA ADPCM; a quarter of the
// size of 16-bit WAV. The same samples always give the same bytes, and the same bytes the same samples.
#pragma once
#include <span>

#include "audio/AudioSamples.h"
#include "engine/base/Files.h"

namespace tovrik {

class TakeCodec {
public:
    static constexpr std::int32_t Magic = 0x314B5454;  // "TTK1"
    static constexpr std::size_t HeaderBytes = 12;

    static ByteList Encode(const AudioSamplesRef& samples);  // nothing for none or an empty sound

    // None for what is no whole take. The rate is whatever the sender wrote: pass the result through
    // AudioSampleUtils::AcceptPeerTake before it is resampled or played.
    static AudioSamplesRef Decode(std::span<const std::uint8_t> payload);
    // What its header claims, known before any memory is spent on it; 0 for what is no take.
    static double Seconds(std::span<const std::uint8_t> payload);
    static bool Looks(std::span<const std::uint8_t> payload);  // begins like a take; the rest is not checked

    // WAV in and out, the audio having passed through the take format: exactly what every receiver will hear. What
    // cannot be read comes back as it is.
    static ByteList RoundTrip(ByteList wav);
};

}  // namespace tovrik
