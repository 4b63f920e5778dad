#include "audio/TakeCut.h"

#include <algorithm>

#include "audio/AudioSampleUtils.h"
#include "audio/MicrophoneRecorder.h"

namespace tovrik {

TakeCut CutTake(const RecordingResult& recording, float goAt, const TakeRules& rules) {
    using Utils = AudioSampleUtils;
    const float start = std::clamp(goAt - recording.deviceLagSeconds, 0.0f, goAt);
    const AudioSamplesRef window = Utils::Crop(recording.samples, start, rules.seconds + rules.tailSeconds);
    const float loudness = Utils::Rms(Utils::Crop(window, 0, rules.seconds)->Data());
    const AudioSamplesRef cut = Utils::CutAtFirstGap(
        window, rules.seconds, std::max(rules.silenceRms, loudness * rules.quietShare), rules.gapSeconds);

    TakeCut take{.samples = Utils::WithoutSilence(cut)};
    take.rms = Utils::Rms(take.samples->Data());
    take.isSilent = take.rms <= rules.silenceRms;
    return take;
}

}  // namespace tovrik
