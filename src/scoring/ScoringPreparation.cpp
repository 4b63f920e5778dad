#include "scoring/ScoringPreparation.h"

#include "audio/AudioSampleUtils.h"

namespace tovrik {

AudioSamplesRef ScoringPreparation::Reference(const AudioSamplesRef& source, float maxSeconds, float silenceRms,
                                              float cutFadeSeconds) {
    if (!source || source->IsEmpty()) return source;
    AudioSamplesRef trimmed = AudioSampleUtils::TrimSilence(source, silenceRms);
    if (trimmed->IsEmpty()) return source;
    if (maxSeconds <= 0 || trimmed->Duration() <= maxSeconds) return trimmed;
    return AudioSampleUtils::FadeOutTail(AudioSampleUtils::Crop(trimmed, 0, maxSeconds), cutFadeSeconds);
}

AudioSamplesRef ScoringPreparation::Playback(const AudioSamplesRef& source, float targetRms, float peakCeiling,
                                             float maxGain) {
    if (!source || source->IsEmpty()) return source;
    return AudioSampleUtils::NormalizeLoudness(source, targetRms, peakCeiling, maxGain);
}

AudioSamplesRef ScoringPreparation::Take(const AudioSamplesRef& source, float targetRms, float peakCeiling,
                                         float maxGain) {
    if (!source || source->IsEmpty()) return source;
    return Playback(AudioSampleUtils::WithoutSilence(source), targetRms, peakCeiling, maxGain);
}

}  // namespace tovrik
