/*
 * Mixes clips over a recorded take: one scream at a drawn moment, or several cackles spread over
 * its length. Both effects choose with SubRoll and Pick, fit the clip to the take with
 * PrepareOverlay, and let Overlay lower the voice and add the clip in a copy of the samples. The
 * result keeps the take's length and rate. Without a usable clip the voice is left as it was.
 */
#include "audio/effects/MalusEffects.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "audio/AudioSampleUtils.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "gameplay/DeterministicDraw.h"

namespace tovrik {

namespace {

// One roll drives several choices, each with a salt of its own; all devices draw the same.
float SubRoll(float roll, int salt) {
    // Salts in use are 0 for the scream's moment, 1 for its clip, and from 10 and from 20 for each
    // cackle's clip and place. Changing one changes what a given roll sounds like, so all devices
    // must agree on them.
    constexpr int malusSalt = 18961;
    auto seed = static_cast<int>(std::clamp(roll, 0.0f, 1.0f) * 1'000'000);
    return DeterministicDraw::Chance(seed, malusSalt, salt);
}

// The list must not be empty, as size() - 1 would wrap round. Of four clips, a draw of 0.6 takes
// index 2, and a draw of exactly 1 is held at 3.
const AudioClipRef& Pick(const std::vector<AudioClipRef>& clips, float draw) {
    return clips[std::min(static_cast<std::size_t>(draw * static_cast<float>(clips.size())), clips.size() - 1)];
}

// The clip at the take's rate, without silence around it and as loud as wanted; none when nothing of it is left.
AudioSamplesRef PrepareOverlay(const AudioClipRef& clip, int sampleRate, float targetRms, float peakCeiling) {
    if (!clip) return {};
    AudioSamplesRef overlay = AudioSampleUtils::Resample(AudioSamples::FromClip(clip), sampleRate);
    // Trimming comes before the loudness step, so the silence around a cry has no part in its
    // measurement.
    overlay = AudioSampleUtils::NormalizeLoudness(AudioSampleUtils::TrimSilence(overlay), targetRms, peakCeiling,
                                                  std::numeric_limits<float>::max());
    return overlay->IsEmpty() ? nullptr : overlay;
}

// Leaves values up to 0.8 alone and bends larger ones towards 1, so that voice and clip together
// do not clip hard: 1.0 becomes about 0.95, and 0.99 is the most that comes out.
float SoftLimit(float value) {
    constexpr float knee = 0.8f, room = 1 - knee;
    float size = std::abs(value);
    if (size <= knee) return value;
    return std::copysign(std::min(knee + room * std::tanh((size - knee) / room), 0.99f), value);
}

// Adds the overlay from `start` on and cuts off what would run past the end. `duck` is the gain
// left to the voice beneath it: at 0.15 and full depth the voice keeps 15 percent.
void Overlay(std::vector<float>& out, const std::vector<float>& overlay, int start, float duck) {
    int length = static_cast<int>(out.size());
    start = std::clamp(start, 0, length);
    int span = std::min(length - start, static_cast<int>(overlay.size()));
    // The voice sinks and returns over a quarter of the span, 320 samples at most, so its level
    // does not jump. At least 1 avoids a division by zero on very short spans.
    auto ramp = static_cast<float>(std::max(std::min(span / 4, 320), 1));
    float* voice = out.data() + start;
    for (int i = 0; i < span; ++i) {
        float depth = std::clamp(static_cast<float>(std::min(i, span - 1 - i)) / ramp, 0.0f, 1.0f);
        voice[i] = SoftLimit((1 + (duck - 1) * depth) * voice[i] + overlay[static_cast<std::size_t>(i)]);
    }
}

}  // namespace

float MalusEffects::ScreamerFraction(float roll) { return 0.3f + 0.3f * SubRoll(roll, 0); }

AudioSamplesRef MalusEffects::Screamer(const AudioSamplesRef& source, const std::vector<AudioClipRef>& screams,
                                       float loudness, float roll) {
    if (screams.empty())
        Log::Warning(
            "[Malus] Screamer sans aucun cri : seule l'image surgira. Renseigner MalusSettings.screams, ou deposer "
            "des clips dans Resources/Audio/Halloween/Screams.");
    if (screams.empty() || !source || source->IsEmpty()) return source;
    AudioSamplesRef scream = PrepareOverlay(Pick(screams, SubRoll(roll, 1)), source->SampleRate(),
                                            std::clamp(loudness, 0.1f, 0.4f), PeakCeiling);
    if (!scream) return source;
    std::vector<float> out = source->Data();
    // The moment comes from ScreamerFraction, so a caller with the same roll can time something
    // else to the scream.
    int start = RoundToInt(ScreamerFraction(roll) * static_cast<float>(source->Length()));
    Overlay(out, scream->Data(), start, 0.15f);
    return AudioSamples::Make(std::move(out), source->SampleRate());
}

AudioSamplesRef MalusEffects::WitchCackle(const AudioSamplesRef& source, const std::vector<AudioClipRef>& cackles,
                                          int count, float duck, float roll) {
    if (cackles.empty())
        Log::Warning(
            "[Malus] Ricanement de sorciere sans aucun rire : la prise passe telle quelle. Renseigner "
            "MalusSettings.witchCackles, ou deposer des clips dans Resources/Audio/Halloween/Crackles.");
    if (cackles.empty() || !source || source->IsEmpty()) return source;
    // Measured on the untouched source, so earlier cackles do not make later ones louder. The
    // floor keeps them audible over a near-silent take: the target is never below 0.06.
    float loudness = std::max(AudioSampleUtils::Rms(source->Data()), 0.05f) * 1.2f;  // a little above the voice
    count = std::max(count, 1);
    int share = source->Length() / count;
    std::vector<float> out = source->Data();
    for (int i = 0; i < count; ++i) {
        AudioSamplesRef cackle =
            PrepareOverlay(Pick(cackles, SubRoll(roll, i + 10)), source->SampleRate(), loudness, PeakCeiling);
        if (!cackle) continue;
        // Each cackle gets an equal share of the take and a drawn place within it. With shares of
        // 16000 samples and a cackle of 10000, 6000 are free; a draw of 0.5 starts the second one
        // at 19000. A cackle longer than its share starts with the share and runs into the next.
        int free = std::max(0, share - cackle->Length());
        int offset = RoundToInt(SubRoll(roll, i + 20) * static_cast<float>(free)) + share * i;
        Overlay(out, cackle->Data(), offset, duck);
    }
    return AudioSamples::Make(std::move(out), source->SampleRate());
}

}  // namespace tovrik
