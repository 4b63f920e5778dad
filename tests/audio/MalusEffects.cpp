#include "audio/effects/MalusEffects.h"

#include <gmock/gmock.h>

#include "audio/AudioSampleUtils.h"
#include "audio/effects/MalusSettings.h"
#include "engine/base/Log.h"
#include "tests/audio/Sounds.h"

namespace tovrik {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;
using Effects = MalusEffects;
constexpr auto Unknown = static_cast<MalusType>(99);

float PeakOf(const AudioSamplesRef& sound) { return AudioSampleUtils::Peak(sound->Data()); }
float RmsOf(const AudioSamplesRef& sound) { return AudioSampleUtils::Rms(sound->Data()); }

struct MalusEffectsTest : testing::Test {
    MalusEffectsTest() {
        MalusSettings withoutClips;
        withoutClips.crapSoundsFolder = withoutClips.witchCacklesFolder = withoutClips.screamsFolder = "";
        MalusSettings::SetCurrent(withoutClips);
    }
    LogCapture log;
};

TEST_F(MalusEffectsTest, EveryRenderedPenaltyChangesTheTakeAndNothingElseDoes) {
    AudioSamplesRef voice = Sine(200, 1, 0.3f);
    for (int type = 0; MalusTypeNamed(ToString(static_cast<MalusType>(type))); ++type) {
        AudioSamplesRef heard = Effects::Apply(voice, static_cast<MalusType>(type), 0.25f);
        // None, Crap and Swap are no effects; Screamer and WitchCackle have no clips here.
        bool isEffect = type != 0 && type != 7 && type != 9 && type != 13 && type != 15;
        EXPECT_EQ(heard != voice, isEffect) << type;
        EXPECT_EQ(heard->SampleRate(), voice->SampleRate());
        EXPECT_GT(RmsOf(heard), 0.01f) << type;
        EXPECT_LE(PeakOf(heard), 1) << type;
    }
    EXPECT_EQ(Effects::Apply(voice, Unknown, 0.25f), voice);
    EXPECT_EQ(log.Count("Screamer sans aucun cri"), 1);
    EXPECT_EQ(log.Count("Ricanement de sorciere sans aucun rire"), 1);
}

TEST_F(MalusEffectsTest, SpeedAndLengthChangeTogether) {
    AudioSamplesRef second = Sine(200, 1);
    EXPECT_EQ(Effects::Apply(second, MalusType::PitchShift, 0.49f)->Length(), 9143);
    EXPECT_EQ(Effects::Apply(second, MalusType::PitchShift, 0.5f)->Length(), 26667);
    EXPECT_EQ(Effects::PitchShift(second, 5)->Length(), Effects::PitchShift(second, 3)->Length());
    EXPECT_THAT(Effects::PitchShift(Sound({0, 1, 2, 3}), 2)->Data(), ElementsAre(0, 2));
}

TEST_F(MalusEffectsTest, CutoutsLeaveFadedSlices) {
    AudioSamplesRef ones = Constant(1, 1280 * 2);
    EXPECT_THAT(Effects::Cutouts(ones, 0.08f, 0)->Data(), Each(0.0f));
    EXPECT_THAT(Effects::Cutouts(ones, 0.08f, 1)->Data(), Each(1.0f));
    std::vector<float> cut = Effects::Cutouts(ones, 0.08f, 0.55f)->Data();
    EXPECT_EQ(cut[1280], 1);
    EXPECT_EQ(cut[703 - 64], 1);
    EXPECT_FLOAT_EQ(cut[703 - 32], 0.5f);
    EXPECT_EQ(cut[703], 0);
    EXPECT_EQ(cut[1279], 0);
    EXPECT_THAT(Effects::Cutouts(Constant(1, 6, 100), 0.06f, 0.5f)->Data(), ElementsAre(1, 1, 1, 0, 0, 0));
}

TEST_F(MalusEffectsTest, EchoesAddUpAndAreLoud) {
    AudioSamplesRef echo = Effects::Apply(Sine(100, 1, 0.01f), MalusType::Echo, 0);
    EXPECT_EQ(echo->Length(), 27200);
    EXPECT_FLOAT_EQ(PeakOf(echo), 0.95f);
    EXPECT_THAT(Effects::Echo(Sound({0.95f, 0}, 100), 0.02f, 0.5f, 2)->Data(),
                ElementsAre(0.95f, 0, FloatNear(0.475f, 1e-6f), 0, FloatNear(0.2375f, 1e-6f), 0));
}

TEST_F(MalusEffectsTest, MutesAStretchThatStartsAfterTheFirstFifth) {
    AudioSamplesRef ones = Constant(1, 10);
    EXPECT_THAT(Effects::PartialMute(ones, 0, 0.3f)->Data(), ElementsAre(1, 1, 0, 0, 0, 1, 1, 1, 1, 1));
    EXPECT_THAT(Effects::PartialMute(ones, 1, 0.3f)->Data(), ElementsAre(1, 1, 1, 1, 1, 1, 1, 0, 0, 0));
    EXPECT_THAT(Effects::PartialMute(ones, 0.5f, 1)->Data(), Each(1.0f));
}

TEST_F(MalusEffectsTest, TremorWithoutDepthKeepsTheTake) {
    EXPECT_THAT(Effects::Tremor(Sound({1, 2, 3, 4}), 7, 0)->Data(), ElementsAre(1, 2, 3, 0));
    EXPECT_TRUE(Effects::Tremor(Sound({}), 7, 0)->IsEmpty());
}

TEST_F(MalusEffectsTest, BitCrushHoldsCoarseLevels) {
    float level = 17.0f / 31 * 2 - 1;
    EXPECT_THAT(Effects::BitCrush(Constant(0.1f, 8), 5, 6)->Data(), Each(FloatNear(level, 1e-6f)));
    std::vector<float> held = Effects::BitCrush(Sound({0, 0.5f, 1, 1}), 16, 3)->Data();
    EXPECT_EQ(held[2], held[0]);
    EXPECT_NEAR(held[3], 1, 1e-6f);
}

TEST_F(MalusEffectsTest, LoudnessOfTheDistorted) {
    EXPECT_NEAR(RmsOf(Effects::Apply(Sine(200, 1, 0.02f), MalusType::Saturation, 0)), 0.3f, 0.02f);
    EXPECT_NEAR(RmsOf(Effects::Apply(Sine(200, 1, 0.02f), MalusType::Possessed, 0)), 0.2f, 0.01f);
}

TEST_F(MalusEffectsTest, RoomsRingOnAndStayWithinTheCeiling) {
    AudioSamplesRef voice = Sine(200, 1, 1);
    EXPECT_EQ(Effects::RoomReverb(voice, 2, 0, 0, 0), voice);
    AudioSamplesRef room = Effects::RoomReverb(voice, 10, 0.6f, 0.025f, 0.4f);
    EXPECT_EQ(room->Length(), 56400);
    EXPECT_LE(PeakOf(room), 0.95f);
    // A click comes back after the shortest echo and dies away by 60 dB over the room's time.
    std::vector<float> click(16000);
    click[0] = 1;
    std::vector<float> tail = Effects::RoomReverb(Sound(click), 1, 1, 0, 0)->Data();
    EXPECT_EQ(AudioSampleUtils::Peak(std::span(tail).first(600)), 0);
    float early = AudioSampleUtils::Rms(tail, 1600, 1600), late = AudioSampleUtils::Rms(tail, 1600 + 8000, 1600);
    EXPECT_NEAR(20 * std::log10(late / early), -30, 3);
}

TEST_F(MalusEffectsTest, TheBansheeRises) {
    EXPECT_TRUE(Effects::Apply(Sound({1}), MalusType::Banshee, 0)->IsEmpty());
    EXPECT_LT(Effects::Banshee(Sine(200, 4), 1, 2, 7, 0)->Length(), 64000 + 19200 + 400);
}

TEST_F(MalusEffectsTest, TheScreamStrikesAtItsMomentOverALoweredVoice) {
    std::vector<AudioClipRef> screams = {Constant(0.5f, 8000, 8000)->ToClip("A"),
                                         Constant(0.5f, 8000, 8000)->ToClip("B")};
    AudioSamplesRef quiet = Constant(0.1f, 32000);
    for (float roll : {0.0f, 0.3f, 1.0f}) {
        float share = Effects::ScreamerFraction(roll);
        EXPECT_GE(share, 0.3f);
        EXPECT_LE(share, 0.6f);
        std::vector<float> heard = Effects::Screamer(quiet, screams, 5, roll)->Data();
        auto start = static_cast<std::size_t>(share * 32000);
        EXPECT_EQ(heard[start - 2], 0.1f);
        EXPECT_NEAR(heard[start + 1000], 0.4f + 0.1f * 0.15f, 1e-4f);  // loudness is limited to 0.4
        EXPECT_EQ(heard.size(), 32000U);
    }
}

TEST_F(MalusEffectsTest, LaughsShareTheTake) {
    std::vector<AudioClipRef> laughs = {Constant(0.5f, 20000)->ToClip("Long"), nullptr};
    AudioSamplesRef voice = Constant(0.1f, 32000);
    int laughing = 0;
    for (float roll : {0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.6f}) {
        std::vector<float> heard = Effects::WitchCackle(voice, laughs, 2, 0.2f, roll)->Data();
        EXPECT_EQ(heard.size(), 32000U);
        if (heard[8000] > 0.1f) ++laughing;  // longer than its share, so it starts where the share does
    }
    EXPECT_GT(laughing, 0);
    EXPECT_LT(laughing, 6);
}

}  // namespace
}  // namespace tovrik
