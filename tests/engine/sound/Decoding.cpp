#include <cmath>
#include <gtest/gtest.h>
#include <limits>

#include "engine/sound/AudioClip.h"
#include "tests/SoundFile.h"

namespace tovrik {
namespace {

std::vector<float> Tone(int channels, int rate, double seconds) {
    std::vector<float> samples;
    for (int i = 0; i < int(seconds * rate); ++i)
        for (int channel = 0; channel < channels; ++channel)
            samples.push_back(0.5f * float(std::sin(2 * M_PI * 440 * i / rate)));
    return samples;
}

TEST(Decoding, ReadsEveryFormatWhole) {
    const struct {
        const char* name;
        int format, channels, rate;
    } cases[] = {
        {"wav", SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1, 16'000},
        {"flac", SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 2, 44'100},
        {"ogg", SF_FORMAT_OGG | SF_FORMAT_VORBIS, 2, 44'100},
        {"opus", SF_FORMAT_OGG | SF_FORMAT_OPUS, 1, 48'000},
        {"mp3", SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 2, 44'100},
    };
    for (const auto& c : cases) {
        const SoundFile file(c.format, c.channels, c.rate, Tone(c.channels, c.rate, 2));
        std::string error;
        const auto clip = DecodeAudio(file.bytes, c.name, &error);
        ASSERT_TRUE(clip) << c.name << ": " << error;
        EXPECT_EQ(clip->rate, c.rate) << c.name;
        EXPECT_EQ(clip->channels, c.channels) << c.name;
        EXPECT_NEAR(clip->Seconds(), 2, 0.06) << c.name;
        double sum = 0;
        for (float sample : clip->samples) sum += double(sample) * sample;
        EXPECT_NEAR(std::sqrt(sum / double(clip->samples.size())), 0.3535, 0.02) << c.name;
    }
}

TEST(Decoding, ACutFileGivesWhatItHolds) {
    for (int format : {SF_FORMAT_OGG | SF_FORMAT_VORBIS, SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III}) {
        std::vector<float> noise(4 * 44'100);  // fills many pages: a cut page is lost whole
        for (std::size_t i = 0; i < noise.size(); ++i) noise[i] = float(i * 7919 % 1000) / 2000;
        SoundFile file(format, 1, 44'100, noise);
        file.bytes.resize(file.bytes.size() / 2);
        const auto clip = DecodeAudio(file.bytes, "cut");
        ASSERT_TRUE(clip);
        EXPECT_GT(clip->Seconds(), 1);
        EXPECT_LT(clip->Seconds(), 3);
    }
}

// Its loud beginning takes more bytes than the rest: whoever guesses the length by the first ones is far too low.
TEST(Decoding, AnMp3ThatDoesNotTellItsLengthIsReadToItsEnd) {
    constexpr int rate = 44'100;
    std::vector<float> samples(4 * rate);
    for (int i = 0; i < rate; ++i) samples[std::size_t(i)] = float(i * 7919 % 1000) / 1000 - 0.5f;
    ByteList file = SoundFile(SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 1, rate, samples, true).bytes;
    const std::string_view tag = "Xing";
    const auto length = std::ranges::search(file, tag);
    ASSERT_FALSE(length.empty());
    std::ranges::fill(length, std::uint8_t(0));
    const auto clip = DecodeAudio(file, "song");
    ASSERT_TRUE(clip);
    EXPECT_NEAR(clip->Seconds(), 4, 0.1);
}

TEST(Decoding, RefusesWhatIsNoSoundAndSaysWhy) {
    const int wav = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    const struct {
        const char* name;
        ByteList bytes;
    } cases[] = {
        {"empty", {}},
        {"junk", ByteList(5000, 0x55)},
        {"too slow", SoundFile(wav, 1, 999, Tone(1, 999, 1)).bytes},
        {"too fast", SoundFile(wav, 1, 384'001, Tone(1, 384'001, 0.01)).bytes},
        {"no samples", SoundFile(wav, 1, 44'100, {}).bytes},
    };
    for (const auto& c : cases) {
        std::string error;
        EXPECT_FALSE(DecodeAudio(c.bytes, c.name, &error)) << c.name;
        EXPECT_NE(error, "") << c.name;
    }
}

TEST(Decoding, BrokenNumbersReadAsSilence) {
    const float nan = std::numeric_limits<float>::quiet_NaN(), infinity = std::numeric_limits<float>::infinity();
    const SoundFile file(SF_FORMAT_WAV | SF_FORMAT_FLOAT, 1, 44'100, {0.5f, nan, infinity, -infinity, 3e38f, 2});
    const auto clip = DecodeAudio(file.bytes, "broken");
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->samples, std::vector<float>({0.5f, 0, 0, 0, 0, 2}));
}

TEST(Decoding, LongSoundsAreMixedDownAndCutOnTheWay) {
    const SoundFile file(SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 2, 44'100, Tone(2, 44'100, 2));
    const auto clip = DecodeAudio(file.bytes, "song", nullptr, {.isMono = true, .mostSeconds = 0.5});
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->channels, 1);
    EXPECT_EQ(clip->Frames(), 22'050u);
}

}  // namespace
}  // namespace tovrik
