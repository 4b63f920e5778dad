/*
 * Turns a recorded take into its penalised version. Apply picks the effect by type and feeds it
 * fixed numbers or the current settings; the effects themselves work on their arguments and can be
 * combined, as Possessed does with Reverse, RoomReverb and PitchShift. The sample loops fill a
 * vector of their own and wrap it at the source's rate, so the source stays intact. Where there is
 * nothing to do, several effects hand back the source itself rather than a copy.
 */
#include "audio/effects/MalusEffects.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "audio/AudioSampleUtils.h"
#include "audio/effects/MalusSettings.h"
#include "audio/effects/PitchCorrection.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace tovrik {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;
constexpr float NoGainLimit = std::numeric_limits<float>::max();
constexpr float TrebleCutoffHz = 1500;
constexpr float PredelaySeconds = 0.025f, Damping = 0.4f;  // of the rooms that follow other effects

// 5 bits give 32 levels. The lower bound of 2 bits leaves at least 4 levels, so Quantize never
// divides by zero.
int LevelsOf(int bits) { return 1 << std::clamp(bits, 2, 16); }

// Maps -1 to 1 onto 0 to levels - 1, rounds there and maps back. With 4 levels, 0.2 becomes 1.8,
// rounds to 2 and returns as about 0.33.
float Quantize(float sample, int levels) {
    auto steps = static_cast<float>(levels - 1);
    return RoundHalfEven(steps * (0.5f * sample + 0.5f)) / steps * 2 - 1;
}

// The sound between its samples; `position` must lie before the last one.
float Between(const std::vector<float>& data, double position) {
    // Position 2.25 gives sample 2 plus a quarter of the way to sample 3. Since at + 1 is read
    // too, callers stop before the last sample.
    auto at = static_cast<std::size_t>(position);
    float part = std::clamp(static_cast<float>(position - static_cast<double>(at)), 0.0f, 1.0f);
    return data[at] + (data[at + 1] - data[at]) * part;
}

// What lies above the cutoff is added once more, which keeps a crushed voice intelligible.
void AddTreble(std::vector<float>& data, int sampleRate, float brightness) {
    constexpr float rc = 1 / (2 * Pi * TrebleCutoffHz);
    // A first-order high-pass filter: `keep` is the share of `high` that survives each step, about
    // 0.63 at 16000 Hz. The data must not be empty, as data[0] starts the filter.
    float step = 1.0f / static_cast<float>(std::max(sampleRate, 1)), keep = rc / (rc + step), high = 0;
    float before = data[0];
    for (std::size_t i = 1; i < data.size(); ++i) {
        high = keep * (high + data[i] - before);
        // Stored before data[i] is changed, because the filter must compare original neighbours
        // and not brightened ones.
        before = data[i];
        data[i] += 2 * brightness * high;
    }
}

// Logs how far the correction moved the pitch, over voiced frames only; a frame with hertz of 0 or
// less counts as unvoiced. Needs a track frame for each ratio.
void ReportCorrection(const PitchTrack& track, const std::vector<float>& ratios, MusicalScale scale) {
    int voiced = 0, moved = 0;
    float total = 0, largest = 0;
    for (std::size_t i = 0; i < ratios.size(); ++i) {
        if (track.hertz[i] <= 0) continue;
        // Twelve semitones make a doubling, so ratios of 2 and 0.5 both count as 12.
        float semitones = std::abs(12 * std::log2(ratios[i]));
        ++voiced;
        if (semitones > 0.2f) ++moved;
        total += semitones;
        largest = std::max(largest, semitones);
    }
    auto frames = static_cast<int>(ratios.size());
    // Leaving here also protects the divisions by `voiced` and `frames` below, as no frames means
    // none voiced.
    if (voiced == 0) {
        Log::Warning(
            Format("[Autotune] {0} trames, **aucune tonale** : rien a recaler. La prise est du bruit, ou le "
                   "seuil est trop haut — monter 'Autotune Grip'.",
                   frames));
        return;
    }
    Log::Info(Format("[Autotune] {0} trames, {1} tonales ({2:F0} %), gamme {3} : ", frames, voiced,
                     static_cast<float>(voiced) * 100 / static_cast<float>(frames), ToString(scale)) +
              Format("{0} trames deplacees, correction moyenne {1:F2} demi-ton (max {2:F2}).", moved,
                     total / static_cast<float>(voiced), largest));
}

}  // namespace

AudioSamplesRef MalusEffects::Apply(const AudioSamplesRef& source, MalusType type, float roll) {
    const MalusSettings& s = MalusSettings::Current();
    switch (type) {
        case MalusType::Saturation:
            return Saturate(source, s.saturationDrive, s.saturationFold, s.saturationBits, s.saturationDownsample,
                            s.saturationLoudness, s.saturationBrightness);
        // The roll only chooses the direction: below 0.5 the voice goes up and gets shorter,
        // otherwise down and longer.
        case MalusType::PitchShift: return PitchShift(source, roll < 0.5f ? 1.75f : 0.6f);
        case MalusType::Cutouts: return Cutouts(source, 0.08f, 0.55f);
        case MalusType::Echo: return Echo(source, 0.14f, 0.55f, 5);
        case MalusType::PartialMute: return PartialMute(source, roll, 0.35f);
        case MalusType::BitCrush: return BitCrush(source, 5, 6);
        case MalusType::Tremor: return Tremor(source, s.tremorRateHz, s.tremorDepth);
        case MalusType::Autotune:
            return Autotune(source, s.autotuneRootNote, s.AutotuneScale(), s.autotuneStrength,
                            s.autotuneRetuneMs * 0.001f, s.autotuneGrip, s.autotuneReverbWet, s.autotuneReverbSeconds);
        case MalusType::Reverb: return RoomReverb(source, s.reverbSeconds, s.reverbWet, PredelaySeconds, Damping);
        case MalusType::Possessed:
            return Possessed(source, s.possessedPitch, s.possessedSwellSeconds, s.possessedSwellWet);
        case MalusType::Screamer: return Screamer(source, s.Screams(), s.screamLoudness, roll);
        case MalusType::Banshee:
            return Banshee(source, s.bansheeStartRate, s.bansheeEndRate, s.tremorRateHz, s.tremorDepth);
        case MalusType::WitchCackle:
            return WitchCackle(source, s.WitchCackles(), s.witchCackleCount, s.witchDuck, roll);
        // Listed by name instead of under a default, so a compiler can warn when a new MalusType
        // has no case. An unknown value also ends at the return below.
        case MalusType::None:
        case MalusType::Crap:
        case MalusType::Swap: break;
    }
    return source;
}

AudioSamplesRef MalusEffects::Saturate(const AudioSamplesRef& source, float drive, float fold, int bits, int downsample,
                                       float targetRms, float brightness) {
    if (!source || source->IsEmpty()) return source;
    fold = std::clamp(fold, 0.0f, 1.0f);
    brightness = std::clamp(brightness, 0.0f, 1.0f);
    drive = std::max(drive, 1.0f);
    int levels = LevelsOf(bits);
    auto hold = static_cast<std::size_t>(std::max(downsample, 1));
    std::vector<float> out(source->Data().size());
    for (std::size_t i = 0; i < out.size(); ++i) {
        // Repeats each computed sample `hold` times, which lowers the effective rate: with 4, only
        // samples 0, 4, 8 and so on are computed. Index 0 is always computed, so out[i - 1]
        // exists.
        if (i % hold != 0) {
            out[i] = out[i - 1];
            continue;
        }
        float clipped = std::tanh(drive * source->Data()[i]);
        // Bends the clipped wave back on itself. `fold` both raises the number of folds and blends
        // the result in: at 0 the sample stays `clipped`, at 1 it is the sine of 3 Pi times
        // `clipped`, so 0.5 becomes -1.
        float folded = std::sin((2.5f * fold + 0.5f) * clipped * Pi);
        out[i] = Quantize((folded - clipped) * fold + clipped, levels);
    }
    // Comes after the crushing, so the treble is taken from the crushed sound, and before the
    // loudness passes, which then account for what it adds.
    if (brightness > 0) AddTreble(out, source->SampleRate(), brightness);
    AudioSamplesRef loud = AudioSamples::Make(std::move(out), source->SampleRate());
    // The soft ceiling of the first pass costs loudness, which the second wins back.
    for (int pass = 0; pass < 2; ++pass)
        loud = AudioSampleUtils::NormalizeLoudness(loud, targetRms, PeakCeiling, NoGainLimit);
    return loud;
}

// Reads the take faster or slower, so pitch and length change together: a factor of 1.75 turns
// 7000 samples into 4000. The source must not be null.
AudioSamplesRef MalusEffects::PitchShift(const AudioSamplesRef& source, float factor) {
    if (source->IsEmpty()) return source;
    factor = std::clamp(factor, 0.35f, 3.0f);
    const std::vector<float>& in = source->Data();
    auto last = in.size() - 1;
    std::vector<float> out(static_cast<std::size_t>(std::max(1, RoundToInt(static_cast<float>(in.size()) / factor))));
    for (std::size_t i = 0; i < out.size(); ++i) {
        float position = factor * static_cast<float>(i);
        // Rounding of the length can carry the position past the end; it is then held at the last
        // sample.
        auto at = std::min(static_cast<std::size_t>(position), last);
        float part = std::clamp(position - static_cast<float>(at), 0.0f, 1.0f);
        out[i] = in[at] + (in[std::min(at + 1, last)] - in[at]) * part;
    }
    return AudioSamples::Make(std::move(out), source->SampleRate());
}

AudioSamplesRef MalusEffects::Cutouts(const AudioSamplesRef& source, float sliceSeconds, float keepRatio) {
    int length = source->Length();
    int slice = std::max(1, AudioSampleUtils::SampleCount(source->SampleRate(), sliceSeconds));
    int keep = RoundToInt(std::clamp(keepRatio, 0.0f, 1.0f) * static_cast<float>(slice));
    // At most a quarter of the kept part, so the fade cannot reach back into the silence before
    // it. A slice of 1280 samples at 0.55 keeps 704, fades the last 64 of them and silences 576.
    int fade = std::min(keep / 4, 64);
    std::vector<float> out = source->Data();
    for (int begin = 0; begin < length; begin += slice) {
        int gap = std::min(begin + keep, length), end = std::min(begin + slice, length);
        // Nothing to silence: the whole slice is kept, or the last, shorter slice ends before its
        // gap.
        if (gap >= end) continue;
        std::fill(out.begin() + gap, out.begin() + end, 0.0f);
        for (int i = 0; i < fade; ++i)  // the kept part ends softly
            out[static_cast<std::size_t>(gap - 1 - i)] *= static_cast<float>(i) / static_cast<float>(fade);
    }
    return AudioSamples::Make(std::move(out), source->SampleRate());
}

AudioSamplesRef MalusEffects::Echo(const AudioSamplesRef& source, float delaySeconds, float feedback, int taps) {
    const std::vector<float>& in = source->Data();
    auto delay =
        static_cast<std::size_t>(std::max(1, AudioSampleUtils::SampleCount(source->SampleRate(), delaySeconds)));
    auto repeats = static_cast<std::size_t>(std::max(taps, 0));
    // Room for the last repeat in full, so the echo rings out after the take.
    std::vector<float> out(in.size() + repeats * delay);
    std::copy(in.begin(), in.end(), out.begin());
    for (std::size_t tap = 1; tap <= repeats; ++tap) {
        // Every repeat is a quieter copy of the dry take, not of the repeat before: feedback 0.55
        // gives 0.55, 0.30, 0.17 and so on. The sum can exceed full scale, hence the normalizing
        // at the end.
        float gain = std::pow(feedback, static_cast<float>(tap));
        for (std::size_t i = 0; i < in.size(); ++i) out[tap * delay + i] += gain * in[i];
    }
    return AudioSampleUtils::Normalize(AudioSamples::Make(std::move(out), source->SampleRate()), PeakCeiling,
                                       NoGainLimit);
}

AudioSamplesRef MalusEffects::PartialMute(const AudioSamplesRef& source, float roll, float muteRatio) {
    int length = source->Length();
    int muted = RoundToInt(std::clamp(muteRatio, 0.0f, 1.0f) * static_cast<float>(length));
    // Also covers an empty take. One that would be silenced completely is returned whole instead.
    if (muted <= 0 || muted >= length) return source;
    // The gap starts no earlier than a fifth into the take, unless it is too long for that. For
    // 10000 samples and a ratio of 0.35, 3500 are muted and the start lies between 2000 and 6500;
    // a roll of 0.5 gives 4250.
    int free = length - muted, lowest = std::min(length / 5, free);
    int start =
        RoundToInt(static_cast<float>(free - lowest) * std::clamp(roll, 0.0f, 1.0f) + static_cast<float>(lowest));
    // Rounding through float must not push the gap past the end, where fill_n would write outside
    // the vector.
    start = std::clamp(start, 0, free);
    std::vector<float> out = source->Data();
    std::fill_n(out.begin() + start, muted, 0.0f);
    return AudioSamples::Make(std::move(out), source->SampleRate());
}

AudioSamplesRef MalusEffects::Tremor(const AudioSamplesRef& source, float rateHz, float depth) {
    // Below 1, so the reading step in the loop stays positive and the take is never read
    // backwards.
    depth = std::clamp(depth, 0.0f, 0.9f);
    float wobble = std::max(rateHz, 0.1f) * 2 * Pi;
    auto rate = static_cast<float>(source->SampleRate());
    std::vector<float> out(source->Data().size());
    double position = 0;
    // Stops before the last sample, as Between requires. The output keeps the source's length; if
    // the reading position gets there early, the rest stays silent.
    for (std::size_t i = 0; i < out.size() && position < source->Length() - 1; ++i) {
        out[i] = Between(source->Data(), position);
        position += 1 + depth * std::sin(wobble * static_cast<float>(i) / rate);
    }
    return AudioSamples::Make(std::move(out), source->SampleRate());
}

// Coarser levels and held samples as in Saturate, but without drive or loudness correction. With 5
// bits and a factor of 6, one sample in six is rounded to 32 levels and repeated.
AudioSamplesRef MalusEffects::BitCrush(const AudioSamplesRef& source, int bits, int downsampleFactor) {
    int levels = LevelsOf(bits);
    auto hold = static_cast<std::size_t>(std::max(downsampleFactor, 1));
    std::vector<float> out(source->Data().size());
    for (std::size_t i = 0; i < out.size(); ++i) out[i] = i % hold ? out[i - 1] : Quantize(source->Data()[i], levels);
    return AudioSamples::Make(std::move(out), source->SampleRate());
}

AudioSamplesRef MalusEffects::Possessed(const AudioSamplesRef& source, float pitch, float swellSeconds,
                                        float swellWet) {
    if (!source || source->IsEmpty()) return source;
    // A room added to the reversed take swells up before each sound once it is turned round again.
    AudioSamplesRef swelling = Reverse(RoomReverb(Reverse(source), swellSeconds, swellWet, 0, 0.3f));
    // The pitch shift comes last and so stretches the swell as well: at a pitch of 0.5 it lasts
    // twice as long. Loudness is set after it, on the final sound.
    return AudioSampleUtils::NormalizeLoudness(PitchShift(swelling, pitch), 0.2f, PeakCeiling, NoGainLimit);
}

AudioSamplesRef MalusEffects::Banshee(const AudioSamplesRef& source, float startRate, float endRate, float tremorHz,
                                      float tremorDepth) {
    if (!source || source->IsEmpty()) return source;
    // The end rate is never below the start rate, so the voice can only rise apart from the
    // tremor. The lower bound of 0.3, with a depth of at most 0.9, keeps every step above zero, so
    // the loop ends.
    float start = std::max(startRate, 0.3f), span = std::max(start, endRate) - start;
    float depth = std::clamp(tremorDepth, 0.0f, 0.9f);
    auto rate = static_cast<float>(source->SampleRate());
    // A single sample gives 0 here; the loop then does not run and nothing is divided by it.
    int end = source->Length() - 1;
    std::vector<float> out;
    out.reserve(source->Data().size() * 2);
    for (double position = 0; position < end;) {
        out.push_back(Between(source->Data(), position));
        float progress = static_cast<float>(position) / static_cast<float>(end);
        // Progress is squared, so the rise comes mostly late: from 0.8 to 1.6 the speed is only
        // 1.0 halfway through the source.
        float speed = start + span * std::min(progress * progress, 1.0f);
        // The tremor is timed by the samples already written, not by the reading position, so its
        // rate stays steady to the ear while the reading speeds up.
        position += speed * (1 + depth * std::sin(2 * Pi * tremorHz * static_cast<float>(out.size()) / rate));
    }
    return RoomReverb(AudioSamples::Make(std::move(out), source->SampleRate()), 1.2f, 0.3f, PredelaySeconds, Damping);
}

AudioSamplesRef MalusEffects::Reverse(const AudioSamplesRef& source) {
    return AudioSamples::Make({source->Data().rbegin(), source->Data().rend()}, source->SampleRate());
}

AudioSamplesRef MalusEffects::Autotune(const AudioSamplesRef& source, int rootNote, MusicalScale scale, float strength,
                                       float retuneSeconds, float grip, float reverbWet, float roomSeconds) {
    if (!source || source->IsEmpty()) return source;
    // Stays in use when no frame can be analysed; the room is added all the same.
    AudioSamplesRef tuned = source;
    PitchTrack track = PitchCorrection::DetectPitchTrack(source, PitchCorrection::VoicingThresholdFor(grip));
    if (track.hertz.empty()) {
        Log::Warning(
            "[Autotune] Aucune trame analysable : la prise sort sans correction de hauteur. Prise vide, ou trop "
            "courte pour une fenetre d'analyse.");
    } else {
        // One correction ratio for each analysed frame, which Resynthesize then applies along the
        // same track. Track and ratios must therefore stay paired.
        std::vector<float> ratios = PitchCorrection::BuildCorrection(
            track.hertz, rootNote, scale, std::clamp(strength, 0.0f, 1.0f), std::max(retuneSeconds, 0.0f));
        if (MalusSettings::Current().logAutotuneDetail) ReportCorrection(track, ratios, scale);
        tuned = PitchCorrection::Resynthesize(source, track, ratios);
    }
    return RoomReverb(tuned, roomSeconds, reverbWet, PredelaySeconds, Damping);
}

}  // namespace tovrik
