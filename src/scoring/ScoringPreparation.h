// What rounds and theme screens do to sounds before they are compared or heard. None and empty sounds come back as they
// are.
#pragma once
#include "audio/AudioSamples.h"

namespace tovrik {

class ScoringPreparation {
public:
    static constexpr float DefaultRms = 0.18f, DefaultPeak = 0.95f, DefaultMaxGain = 12;

    // Without the silence around it and at most `maxSeconds` long (0: any length), then faded out where it was cut.
    static AudioSamplesRef Reference(const AudioSamplesRef& source, float maxSeconds, float silenceRms,
                                     float cutFadeSeconds);
    // As loud as every other sound.
    static AudioSamplesRef Playback(const AudioSamplesRef& source, float targetRms = DefaultRms,
                                    float peakCeiling = DefaultPeak, float maxGain = DefaultMaxGain);
    // The same, without the silence around it.
    static AudioSamplesRef Take(const AudioSamplesRef& source, float targetRms, float peakCeiling, float maxGain);
};

}  // namespace tovrik
