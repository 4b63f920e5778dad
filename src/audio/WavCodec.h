// Samples as WAV files. Written as 16-bit mono; read from 8, 16, 24 and 32-bit PCM or 32-bit float with any number of
// channels, mixed to mono.
#pragma once
#include <span>

#include "audio/AudioSamples.h"
#include "engine/base/Files.h"

namespace tovrik {

class WavCodec {
public:
    static constexpr std::size_t HeaderSize = 44;

    static ByteList Encode(const AudioSamplesRef& samples);  // nothing for none or an empty sound

    // None for what is no readable WAV file. Samples that are no finite or a far too large number read as 0. The rate
    // is whatever the file says: pass the result through AudioSampleUtils::AcceptOutside or AcceptPeerTake before it is
    // resampled or played. What is longer than `mostSeconds` ends there; 0: all is read.
    static AudioSamplesRef Decode(std::span<const std::uint8_t> wav, int mostSeconds = 0);

    // A sample as the 16-bit integer that files and takes hold: full scale is ±32767, NaN is 0.
    static std::int16_t ToPcm16(float sample) {
        if (!(sample > -1)) return sample <= -1 ? -32767 : 0;
        return static_cast<std::int16_t>((sample < 1 ? sample : 1) * 32767);
    }
};

}  // namespace tovrik
