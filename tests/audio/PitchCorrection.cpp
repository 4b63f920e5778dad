#include "audio/effects/PitchCorrection.h"

#include <gmock/gmock.h>

#include "audio/effects/MalusEffects.h"
#include "audio/effects/MalusSettings.h"
#include "engine/base/Log.h"
#include "tests/audio/Sounds.h"

namespace tovrik {
namespace {

using testing::Each;
using testing::ElementsAre;

TEST(PitchCorrection, FollowsThePitch) {
    PitchTrack track = PitchCorrection::DetectPitchTrack(Sine(200, 0.5f), 0.5f);
    EXPECT_EQ(track.hopSamples, 160);
    EXPECT_EQ(track.hertz.size(), 47U);
    EXPECT_THAT(track.hertz, Each(200));
    EXPECT_THAT(PitchCorrection::DetectPitchTrack(Noise(0.5f), 0.5f).hertz, Each(0));
    EXPECT_THAT(PitchCorrection::DetectPitchTrack(Constant(0, 8000), 0.2f).hertz, Each(0));
    EXPECT_TRUE(PitchCorrection::DetectPitchTrack(Sine(200, 0.03f), 0.5f).hertz.empty());
}

TEST(PitchCorrection, SnapsToTheNearestNoteOfTheScale) {
    std::span<const int> triad = Degrees(MusicalScale::MinorTriad);
    for (auto [note, target] : {std::pair(61, 60), {65, 63}, {71, 72}, {60, 60}, {-1, 0}})
        EXPECT_EQ(PitchCorrection::Snap(static_cast<float>(note), 0, triad), target) << note;
    EXPECT_EQ(PitchCorrection::Snap(61, 1, triad), 61);
    EXPECT_EQ(Degrees(static_cast<MusicalScale>(9)).size(), 12U);
}

TEST(PitchCorrection, CorrectsVoicedFramesOnly) {
    std::vector<float> track = {0, 466.16f, 0};  // A sharp: two semitones below the root of C, three above G
    auto ratios = [&](float strength, float seconds) {
        return PitchCorrection::BuildCorrection(track, 0, MusicalScale::Fifths, strength, seconds);
    };
    EXPECT_THAT(ratios(0, 0), Each(1));
    std::vector<float> jumps = ratios(1, 0);
    EXPECT_EQ(jumps[0], 1);
    EXPECT_NEAR(jumps[1], std::exp2(2.0f / 12), 1e-3f);
    EXPECT_EQ(jumps[2], 1);
    std::vector<float> glides = ratios(1, 0.05f);
    EXPECT_GT(glides[1], 1);
    EXPECT_LT(glides[1], jumps[1]);
    EXPECT_GT(glides[2], 1);
}

TEST(PitchCorrection, KeepsTheLengthAndMovesThePitch) {
    AudioSamplesRef voice = Sine(200, 0.5f);
    PitchTrack track = PitchCorrection::DetectPitchTrack(voice, 0.5f);
    AudioSamplesRef same = PitchCorrection::Resynthesize(voice, track, std::vector<float>(track.hertz.size(), 1));
    ASSERT_EQ(same->Length(), voice->Length());
    for (std::size_t i = 0; i < voice->Data().size(); i += 50) EXPECT_NEAR(same->Data()[i], voice->Data()[i], 0.02f);

    AudioSamplesRef higher = PitchCorrection::Resynthesize(voice, track, std::vector<float>(track.hertz.size(), 1.25f));
    EXPECT_EQ(higher->Length(), voice->Length());
    PitchTrack moved = PitchCorrection::DetectPitchTrack(higher, 0.3f);
    EXPECT_NEAR(moved.hertz[20], 250, 4);
}

TEST(Autotune, ReportsWhatItDid) {
    LogCapture log;
    MalusSettings settings;
    settings.logAutotuneDetail = true;
    MalusSettings::SetCurrent(settings);
    auto tune = [](const AudioSamplesRef& take) { return MalusEffects::Apply(take, MalusType::Autotune, 0); };
    EXPECT_GT(tune(Sine(200, 0.03f))->Length(), 480);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Autotune] Aucune trame analysable"));
    tune(Noise(0.5f));
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Autotune] 47 trames, **aucune tonale** : rien a recaler."));
    tune(Sine(200, 0.5f));
    EXPECT_TRUE(
        log.Has("[Autotune] 47 trames, 47 tonales (100 %), gamme MinorTriad : 47 trames deplacees, correction "
                "moyenne 0.35 demi-ton (max 0.35)."));
    MalusSettings::ResetState();
}

}  // namespace
}  // namespace tovrik
