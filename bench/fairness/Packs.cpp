// Are the sounds of a pack worth imitating? Scores against every sound, as a round does, what a careful player makes of
// it, its neighbours in the pack, and those who don't try: a hum, an "aaa", and glides. A sound is weak when careful
// players get little for it, or the others much.
//
//   build/bin/packs [FOLDER OF PACKS]        without one: the game's own
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <functional>
#include <numbers>

#include "audio/AudioSampleUtils.h"
#include "audio/PitchDetector.h"
#include "audio/TakeCodec.h"
#include "engine/base/SeededRandom.h"
#include "scoring/ImitationScorer.h"
#include "scoring/ScoringPreparation.h"
#include "themes/FolderThemeSource.h"
#include "themes/ThemeSource.h"

namespace {

using namespace tovrik;

constexpr int Rate = 22'050;
constexpr float CarefulAtLeast = 75, OthersAtMost = 60;

// What a voice does at a moment: its pitch (0: it only breathes) and its loudness.
struct Moment {
    float hertz = 0, level = 0;
};

// A throat in a quiet room, sent to the others as every take is.
AudioSamplesRef Sing(float seconds, int overtones, const std::function<Moment(float at)>& voice) {
    std::vector<float> samples(std::size_t(seconds * Rate));
    double phase = 0;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const Moment now = voice(float(i) / Rate);
        phase += 2 * std::numbers::pi * now.hertz / Rate;
        double tone = 0;
        for (int k = 1; k <= overtones; ++k) tone += std::sin(k * phase) / k;
        const double breath = Chance::Range(-1.0f, 1.0f);
        samples[i] = float(now.level * (now.hertz > 0 ? 0.4 * tone + 0.02 * breath : 0.4 * breath) + 0.001 * breath);
    }
    const AudioSamplesRef sent = TakeCodec::Decode(TakeCodec::Encode(AudioSamples::Make(std::move(samples), Rate)));
    return ScoringPreparation::Take(sent, ScoringPreparation::DefaultRms, ScoringPreparation::DefaultPeak,
                                    ScoringPreparation::DefaultMaxGain);
}

// Melody and loudness of a sound, fifty times a second.
std::vector<Moment> Listen(const AudioSamplesRef& sound) {
    constexpr int step = Rate / 50, window = 1024;
    const AudioSamplesRef heard = AudioSampleUtils::Resample(sound, Rate);
    PitchDetector detector(Rate / 1400, Rate / 70, 0.55f);
    std::vector<Moment> course;
    for (int at = 0; at + window <= heard->Length(); at += step) {
        const std::span<const float> part(heard->Data().data() + at, window);
        const int period = detector.PeriodOf(part);
        const float level = AudioSampleUtils::Rms(part, (window - step) / 2, step);
        course.push_back({period > 0 ? float(Rate) / detector.RefinedPeriod(period) : 0, level});
    }
    return course;
}

// Follows the sound as far as a voice of this range can, a little late and never quite on the tone.
AudioSamplesRef Imitate(const std::vector<Moment>& course, float seconds, float lowest, float highest) {
    std::vector<float> pitches;
    for (const Moment& moment : course)
        if (moment.hertz > 0) pitches.push_back(moment.hertz);
    std::ranges::sort(pitches);
    float shift = 1;
    while (!pitches.empty() && pitches[pitches.size() / 2] * shift > highest) shift /= 2;
    while (!pitches.empty() && pitches[pitches.size() / 2] * shift < lowest) shift *= 2;
    const float loudest = course.empty() ? 1 : std::ranges::max(course, {}, &Moment::level).level;
    const float late = Chance::Range(0.0f, 0.08f), off = Chance::Range(-1.0f, 1.0f),
                speed = Chance::Range(0.93f, 1.07f);
    Moment voice;
    return Sing(seconds / speed + late, 8, [&](float at) {
        const float place = std::max(0.0f, at - late) * speed * 50;
        const Moment& wanted = course[std::min(std::size_t(place), course.size() - 1)];
        const float wobble = off + 0.5f * std::sin(at * 7);  // semitones
        const float hertz =
            wanted.hertz > 0 ? std::clamp(wanted.hertz * shift, lowest / 1.5f, highest * 1.5f) * std::exp2(wobble / 12)
                             : 0;
        constexpr float inertia = 0.002f;  // of throat and breath, a sample
        voice.hertz = hertz > 0 && voice.hertz > 0 ? voice.hertz + (hertz - voice.hertz) * inertia : hertz;
        voice.level += (wanted.level / std::max(loudest, 1e-6f) - voice.level) * inertia;
        return voice;
    });
}

AudioSamplesRef Glide(float seconds, float from, float to, int overtones) {
    return Sing(seconds, overtones, [=](float at) {
        return Moment{from * std::pow(to / from, at / seconds), std::min({1.0f, at * 20, (seconds - at) * 20})};
    });
}

struct Verdict {
    float careful = 0, hum = 0, glide = 0, neighbour = 0;
    std::string nearest = "none";
    bool IsWeak() const { return careful < CarefulAtLeast || std::max({hum, glide, neighbour}) > OthersAtMost; }
};

struct Sound {
    std::string name;
    AudioSamplesRef whole, reference;
};

Verdict Judge(const Sound& sound, const std::vector<Sound>& pack) {
    const auto score = [&](const AudioSamplesRef& take) {
        return ImitationScorer::Score(sound.reference, take, ScoringSettings::Current()).score;
    };
    Verdict verdict;
    const float seconds = sound.reference->Duration();
    const std::vector<Moment> course = Listen(sound.reference);
    constexpr std::pair<float, float> ranges[] = {{70, 260}, {90, 400}, {160, 700}, {220, 900}};  // bass to child
    std::vector<float> marks;
    for (const auto& [lowest, highest] : ranges)
        for (int take = 0; take < 3 && !course.empty(); ++take)
            marks.push_back(score(Imitate(course, seconds, lowest, highest)));
    std::ranges::sort(marks);
    if (!marks.empty()) verdict.careful = marks[marks.size() / 2];
    for (const float middle : {120.0f, 220.0f}) {
        for (const float length : {seconds, 1.0f})
            verdict.hum = std::max(verdict.hum, score(Glide(length, middle, middle, 2)));
        for (const float step : {1.0f, 1.5f, 2.0f, 1 / 1.5f, 0.5f})  // an "aaa", then a fifth and an octave up and down
            verdict.glide = std::max(verdict.glide, score(Glide(seconds, middle, middle * step, 10)));
    }
    for (const Sound& other : pack) {
        if (&other == &sound) continue;
        const float mark =
            score(ScoringPreparation::Take(other.whole, ScoringPreparation::DefaultRms, ScoringPreparation::DefaultPeak,
                                           ScoringPreparation::DefaultMaxGain));
        if (mark <= verdict.neighbour) continue;
        verdict.neighbour = mark;
        verdict.nearest = other.name;
    }
    return verdict;
}

}  // namespace

int main(int count, char** arguments) {
    Chance::Seed(1);
    const std::vector<SoundThemeRef> themes =
        count > 1 ? FolderThemeSource(arguments[1]).Load() : BuiltInThemeSource("Themes").Load();
    int sounds = 0, weak = 0;
    std::printf("%-40s %8s %5s %11s   %s\n", "sound", "careful", "hum", "aaa, glide", "nearest in the pack");
    for (const SoundThemeRef& theme : themes) {
        std::vector<Sound> pack;
        for (const SoundReferenceRef& sound : theme->Sounds()) {
            const AudioSamplesRef whole = AudioSamples::FromClip(sound->ReferenceClip());
            if (whole->IsEmpty()) continue;
            pack.push_back(
                {sound->FallbackDisplayName(), whole, ScoringPreparation::Reference(whole, 4, 0.01f, 0.03f)});
        }
        for (const Sound& sound : pack) {
            const Verdict verdict = Judge(sound, pack);
            ++sounds;
            weak += verdict.IsWeak();
            std::printf("%-40s %8.0f %5.0f %11.0f   %s %.0f%s\n",
                        (theme->FallbackDisplayName() + ": " + sound.name).c_str(), verdict.careful, verdict.hum,
                        verdict.glide, verdict.nearest.c_str(), verdict.neighbour, verdict.IsWeak() ? "   WEAK" : "");
        }
    }
    std::printf("%d of %d sounds are weak: careful players get less than %.0f, or somebody else more than %.0f\n", weak,
                sounds, CarefulAtLeast, OthersAtMost);
    return sounds > 0 ? 0 : 1;
}
