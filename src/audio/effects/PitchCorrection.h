// Tunes a voice to a scale and keeps its length: follows its pitch every 10 ms, draws each frame to the nearest note,
// and rebuilds the sound from its own periods, laid closer together or further apart.
#pragma once
#include <span>
#include <vector>

#include "audio/AudioSamples.h"
#include "audio/effects/MusicalScale.h"

namespace tovrik {

struct PitchTrack {
    std::vector<float> hertz;  // a frame each; 0 without a pitch
    int hopSamples = 1;        // between frames, at the source's rate
};

class PitchCorrection {
public:
    // How clear a frame must be to count as voiced, from a grip of 0 (strict) to 1 (takes nearly everything).
    static float VoicingThresholdFor(float grip);

    static PitchTrack DetectPitchTrack(const AudioSamplesRef& source, float voicingThreshold);  // none under 40 ms

    // By how much to multiply each frame's pitch. The correction takes `retuneSeconds` to follow; 0 jumps.
    static std::vector<float> BuildCorrection(std::span<const float> hertz, int rootNote, MusicalScale scale,
                                              float strength, float retuneSeconds);
    static float Snap(float midiNote, int rootNote, std::span<const int> degrees);  // the nearest note of the scale

    static AudioSamplesRef Resynthesize(const AudioSamplesRef& source, const PitchTrack& track,
                                        std::span<const float> ratios);
};

}  // namespace tovrik
