#include <cmath>
#include <gtest/gtest.h>

#include "engine/scene/World.h"
#include "engine/sound/AudioMixer.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/MusicAhead.h"
#include "tests/SoundFile.h"

namespace tovrik {
namespace {

constexpr int Rate = AudioMixer::OutputRate(), Seconds = 5, Frames = Rate * Seconds;

// Music of which no two moments are alike.
struct Music : testing::Test {
    World world;
    std::vector<float> tune;

    Music() {
        AudioMixer::Reset();
        for (int i = 0; i < Frames; ++i) {
            tune.push_back(0.4f * std::sin(1e-6f * float(i) * float(i) + 1));
            tune.push_back(-0.5f + float(i) / Frames);
        }
    }
    ~Music() override { AudioMixer::Reset(); }

    AudioClipRef Clip(int format = SF_FORMAT_FLAC | SF_FORMAT_PCM_16) const {
        return OpenMusic(SoundFile(format, 2, Rate, tune).bytes, "music");
    }
    AudioSource* Play(AudioClipRef clip, bool loops = true) {
        auto* source = world.scene->AddChild("Music")->Add<AudioSource>();
        source->SetClip(std::move(clip));
        source->SetLoop(loops);
        source->Play();
        return source;
    }
    static std::vector<float> Hear(int frames) {
        std::vector<float> heard;
        for (int left = frames; left > 0; left -= Rate) {
            std::vector<float> second(2 * std::size_t(std::min(left, Rate)));
            MusicAhead::CatchUp();
            AudioMixer::Render(second.data(), second.size() / 2);
            heard.insert(heard.end(), second.begin(), second.end());
        }
        return heard;
    }
    // Whether it is the tune from that frame on, without a sample lost or doubled.
    void ExpectTune(const std::vector<float>& heard, int skipped, int from) const {
        for (std::size_t i = 2 * std::size_t(skipped); i < heard.size(); ++i)
            ASSERT_NEAR(heard[i], tune[(2 * std::size_t(from) + i) % tune.size()], 1e-4) << i / 2;
    }
};

TEST_F(Music, LoopsWithoutASampleLostOrDoubled) {
    Play(Clip());
    ExpectTune(Hear(3 * Frames), 0, 0);
}

TEST_F(Music, EveryRoundOfACompressedFileIsTheSame) {
    for (int format : {SF_FORMAT_OGG | SF_FORMAT_VORBIS, SF_FORMAT_OGG | SF_FORMAT_OPUS,
                       SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III}) {
        AudioMixer::Reset();
        const auto clip = Clip(format);
        ASSERT_TRUE(clip);
        Play(clip);
        const auto heard = Hear(3 * Frames);
        const std::size_t round = 2 * clip->Frames();
        EXPECT_NEAR(clip->Seconds(), Seconds, 0.1);
        for (std::size_t i = round; i < heard.size(); ++i) ASSERT_EQ(heard[i], heard[i - round]) << format << " " << i;
    }
}

TEST_F(Music, EndsWhenItDoesNotLoop) {
    auto* source = Play(Clip(), false);
    const auto heard = Hear(Frames + Rate);
    ExpectTune({heard.begin(), heard.begin() + 2 * Frames}, 0, 0);
    for (std::size_t i = 2 * Frames; i < heard.size(); ++i) ASSERT_EQ(heard[i], 0) << i;
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(Music, GoesOnFromWhereItIsSentAndStartsOver) {
    auto* source = Play(Clip());
    Hear(Rate);
    constexpr int Ahead = 2 * 128;  // what the mixer has made already
    for (double to : {4.5, 0.25}) {
        source->SetTime(to);
        ExpectTune(Hear(2 * Rate), 2 * Ahead, int(to * Rate) - Ahead / 2);
    }
    source->Pause();
    Hear(Rate);
    const int at = int(std::lround(source->Time() * Rate));
    source->Play();
    ExpectTune(Hear(Rate), 2 * Ahead, at - Ahead / 2);
    source->Play();
    ExpectTune(Hear(Rate), 2 * Ahead, -Ahead / 2 + Frames);
}

TEST_F(Music, SeveralSourcesPlayOneClipEachAtItsPlace) {
    const auto clip = Clip();
    auto* first = Play(clip);
    Hear(Rate);
    first->SetMute(true);
    Play(clip);
    ExpectTune(Hear(2 * Frames), 256, Frames - 128);
}

TEST_F(Music, WhatIsNotDecodedInTimeIsSilentAndTheRestInItsPlace) {
    Play(Clip());
    AudioMixer::Advance(33);
    Hear(512);  // which tells where it is
    ExpectTune(Hear(Rate), 512, 33 * Rate + 512);

    std::vector<float> heard(std::size_t(2 * 4 * Frames));  // faster than anybody decodes
    AudioMixer::Render(heard.data(), heard.size() / 2);
    float steepest = 0;
    for (std::size_t i = 2; i < heard.size(); i += 2) steepest = std::max(steepest, std::abs(heard[i] - heard[i - 2]));
    EXPECT_LT(steepest, 0.25f);  // nothing breaks off
    Hear(512);
    ExpectTune(Hear(Rate), 512, 34 * Rate + 2 * 512);
}

}  // namespace
}  // namespace tovrik
