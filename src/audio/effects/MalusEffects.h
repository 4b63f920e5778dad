// What the penalties do to a take before it is heard on stage. Pure functions: the take given is never changed, the
// rate stays, and the same roll gives the same sound on every device. Main thread only, as far as they read settings.
#pragma once
#include <vector>

#include "audio/AudioSamples.h"
#include "audio/effects/MusicalScale.h"
#include "gameplay/MalusType.h"

namespace tovrik {

class MalusEffects {
public:
    // The penalty as the game plays it, with MalusSettings::Current. The take itself for those that are no effect on
    // the sound (None, Crap, Swap) and for unknown ones. `roll`, from 0 to 1, decides what the effect leaves to chance.
    static AudioSamplesRef Apply(const AudioSamplesRef& source, MalusType type, float roll);

    static AudioSamplesRef Saturate(const AudioSamplesRef& source, float drive, float fold, int bits, int downsample,
                                    float targetRms, float brightness);
    static AudioSamplesRef PitchShift(const AudioSamplesRef& source, float factor);  // the length changes with it
    static AudioSamplesRef Cutouts(const AudioSamplesRef& source, float sliceSeconds, float keepRatio);
    static AudioSamplesRef Echo(const AudioSamplesRef& source, float delaySeconds, float feedback, int taps);
    static AudioSamplesRef PartialMute(const AudioSamplesRef& source, float roll, float muteRatio);
    static AudioSamplesRef Tremor(const AudioSamplesRef& source, float rateHz, float depth);
    static AudioSamplesRef BitCrush(const AudioSamplesRef& source, int bits, int downsampleFactor);
    static AudioSamplesRef Possessed(const AudioSamplesRef& source, float pitch, float swellSeconds, float swellWet);
    static AudioSamplesRef Banshee(const AudioSamplesRef& source, float startRate, float endRate, float tremorHz,
                                   float tremorDepth);
    static AudioSamplesRef Reverse(const AudioSamplesRef& source);

    // Longer than the source by the predelay and the tail.
    static AudioSamplesRef RoomReverb(const AudioSamplesRef& source, float roomSeconds, float wet,
                                      float predelaySeconds, float damping);
    static AudioSamplesRef Autotune(const AudioSamplesRef& source, int rootNote, MusicalScale scale, float strength,
                                    float retuneSeconds, float grip, float reverbWet, float roomSeconds);

    // Clips mixed over the voice, which is lowered beneath them. Without clips the take passes as it is, with a
    // warning.
    static AudioSamplesRef Screamer(const AudioSamplesRef& source, const std::vector<AudioClipRef>& screams,
                                    float loudness, float roll);
    static float ScreamerFraction(float roll);  // when the scream strikes, as a share of the take: 0.3 to 0.6
    static AudioSamplesRef WitchCackle(const AudioSamplesRef& source, const std::vector<AudioClipRef>& cackles,
                                       int count, float duck, float roll);

private:
    static constexpr float PeakCeiling = 0.95f;
};

}  // namespace tovrik
