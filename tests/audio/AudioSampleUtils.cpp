#include "audio/AudioSampleUtils.h"

#include <gmock/gmock.h>
#include <limits>

#include "tests/audio/Sounds.h"

namespace tovrik {
namespace {

using testing::ElementsAre;
using testing::FloatEq;
using testing::FloatNear;
using Utils = AudioSampleUtils;

TEST(AudioSampleUtils, ResamplesLinearly) {
    AudioSamplesRef source = Sound({0, 1, 0, -1}, 8000);
    EXPECT_EQ(Utils::Resample(source, 8000), source);
    AudioSamplesRef doubled = Utils::Resample(source, 16000);
    EXPECT_EQ(doubled->SampleRate(), 16000);
    EXPECT_THAT(doubled->Data(), ElementsAre(0, 0.5f, 1, 0.5f, 0, -0.5f, -1, -1));
    EXPECT_EQ(Utils::Resample(Sound({1}, 16000), 8000)->Length(), 1);
}

TEST(AudioSampleUtils, MixesWholeFramesToMono) {
    EXPECT_THAT(Utils::ToMono({1, 3, 5, 7, 9}, 2), ElementsAre(2, 6));
    EXPECT_THAT(Utils::ToMono({1, 3}, 1), ElementsAre(1, 3));
}

TEST(AudioSampleUtils, MeasuresLevels) {
    EXPECT_FLOAT_EQ(Utils::Rms(std::vector<float>{9, 3, -3, 9}, 1, 2), 3);
    EXPECT_EQ(Utils::Rms(std::vector<float>{1}, 0, 0), 0);
    EXPECT_EQ(Utils::Rms({}), 0);
    EXPECT_EQ(Utils::Peak(std::vector<float>{0.5f, -2}), 2);
    EXPECT_EQ(Utils::ToMeterLevel(0.000001f), 0);
    EXPECT_NEAR(Utils::ToMeterLevel(0.5f), 0.8746f, 0.0001f);
    EXPECT_EQ(Utils::ToMeterLevel(2), 1);
}

TEST(AudioSampleUtils, NormalizesWithinItsLimits) {
    AudioSamplesRef silence = Constant(0, 10), voice = Sound({0.1f, -0.2f});
    float none = std::numeric_limits<float>::max();
    EXPECT_EQ(Utils::Normalize(silence, 1, none), silence);
    EXPECT_EQ(Utils::NormalizeLoudness(silence, 1, 1, none), silence);
    EXPECT_THAT(Utils::Normalize(voice, 0.8f, none)->Data(), ElementsAre(FloatEq(0.4f), FloatEq(-0.8f)));
    EXPECT_THAT(Utils::Normalize(voice, 0.8f, 2)->Data(), ElementsAre(FloatEq(0.2f), FloatEq(-0.4f)));

    AudioSamplesRef click = Sound({0.01f, 0.01f, 0.01f, 1});
    EXPECT_FLOAT_EQ(Utils::Rms(Utils::NormalizeLoudness(click, 0.1f, 0.95f, none)->Data()), 0.1f);
    EXPECT_LE(Utils::Peak(Utils::NormalizeLoudness(click, 10, 0.95f, none)->Data()), 0.95f);
}

TEST(AudioSampleUtils, CutsBySeconds) {
    AudioSamplesRef ramp = Sound({0, 1, 2, 3, 4}, 2);
    EXPECT_THAT(Utils::Crop(ramp, 0.5f, 1)->Data(), ElementsAre(1, 2));
    EXPECT_THAT(Utils::Crop(ramp, 0.25f, 0.75f)->Data(), ElementsAre(0, 1));  // 0.5 and 1.5 samples: half to even
    EXPECT_THAT(Utils::Crop(ramp, -1, 100)->Data(), ElementsAre(0, 1, 2, 3, 4));
    for (AudioSamplesRef nothing : {Utils::Crop(ramp, 9, 1), Utils::Crop(ramp, 0, 0), Utils::Take(ramp, -1)}) {
        EXPECT_TRUE(nothing->IsEmpty());
        EXPECT_EQ(nothing->SampleRate(), 2);
    }
    EXPECT_THAT(Utils::FadeOutTail(ramp, 1.5f)->Data(), ElementsAre(0, 1, 2, 1.5f, 0));
    EXPECT_EQ(Utils::FadeOutTail(ramp, 0.5f), ramp);
}

TEST(AudioSampleUtils, TrimsWholeQuietWindows) {
    auto trimmed = [](int quietBefore, int loud, int quietAfter) {
        std::vector<float> data(static_cast<std::size_t>(quietBefore + loud + quietAfter));
        std::fill_n(data.begin() + quietBefore, loud, 0.5f);
        return Utils::TrimSilence(Sound(data), 0.01f, 256)->Length();
    };
    EXPECT_EQ(trimmed(1000, 0, 0), 1000);
    EXPECT_EQ(trimmed(0, 200, 0), 200);
    EXPECT_EQ(trimmed(300, 512, 0), 300 - 256 + 512);
    EXPECT_EQ(trimmed(512, 512, 600), 512 + 600 - 512);
}

TEST(AudioSampleUtils, CutsATakeWhereTheVoiceStops) {
    std::vector<float> data(16000, 0.5f);
    std::fill(data.begin() + 8000, data.begin() + 12000, 0.0f);  // half a second of voice, a quarter of gap, voice
    AudioSamplesRef take = Sound(data);
    EXPECT_EQ(Utils::CutAtFirstGap(take, 0, 0.01f, 0.1f)->Length(), 8000);
    EXPECT_EQ(Utils::CutAtFirstGap(take, 0.6f, 0.01f, 0.1f)->Length(), 9600);  // never before that moment
    EXPECT_EQ(Utils::CutAtFirstGap(take, 0, 0.01f, 0.3f), take);
    EXPECT_EQ(Utils::CutAtFirstGap(take, 5, 0.01f, 0.1f), take);
}

TEST(AudioSampleUtils, OutsideAudioNeedsAPlausibleRateAndLength) {
    for (int rate : {1, 999, 384001, std::numeric_limits<int>::max()}) {
        EXPECT_FALSE(Utils::AcceptOutside(Constant(0, 10, rate))) << rate;
        EXPECT_FALSE(Utils::AcceptPeerTake(Constant(0, 10, rate))) << rate;
    }
    EXPECT_FALSE(Utils::AcceptOutside(nullptr));
    EXPECT_FALSE(Utils::AcceptPeerTake(nullptr));
    AudioSamplesRef minute = Constant(0, 60'000, 1000), longer = Constant(0, 61'000, 1000);
    EXPECT_EQ(Utils::AcceptPeerTake(minute), minute);
    EXPECT_FALSE(Utils::AcceptPeerTake(longer));
    EXPECT_EQ(Utils::AcceptPeerTake(Constant(0, 384'000, 384'000))->Length(), Utils::PeerTakeRate);
    EXPECT_EQ(Utils::AcceptOutside(longer), longer);
}

TEST(AudioSamples, PassThroughClips) {
    AudioClipRef clip = Sound({0.25f, -1}, 22050)->ToClip("Take");
    EXPECT_EQ(clip->name, "Take");
    EXPECT_EQ(clip->channels, 1);
    EXPECT_EQ(clip->rate, 22050);
    EXPECT_THAT(clip->samples, ElementsAre(0.25f, -1));
    EXPECT_THAT(Sound({})->ToClip("Empty")->samples, ElementsAre(0));
    auto stereo = std::make_shared<const AudioClip>("Stereo", std::vector<float>{1, 0, 0, 0}, 2, 48000);
    EXPECT_THAT(AudioSamples::FromClip(stereo)->Data(), ElementsAre(0.5f, 0));
    EXPECT_EQ(AudioSamples::FromClip(nullptr)->SampleRate(), 44100);
    EXPECT_EQ(Sound({}, 0)->SampleRate(), 1);
}

}  // namespace
}  // namespace tovrik
