#include <gtest/gtest.h>

#include "audio/AudioFileLoader.h"
#include "engine/base/Workers.h"
#include "engine/scene/World.h"
#include "tests/Fixtures.h"
#include "tests/SoundFile.h"

namespace tovrik {
namespace {

struct FileLoading : CleanProcess {
    World world;
    struct Loader final : Component {};

    struct Answer {
        AudioSamplesRef samples;
        std::string error;
        int calls = 0;
    };
    Answer Load(const std::string& name, const ByteList& bytes) {
        const Path file = folder / name;
        if (!bytes.empty()) Files::Replace(file, bytes);
        Answer answer;
        auto task = world.scene->Add<Loader>()->Start(
            AudioFileLoader::Load(file, [&](AudioSamplesRef samples, const std::string& error) {
                answer.samples = std::move(samples);
                answer.error = error;
                ++answer.calls;
            }));
        while (task) {
            Workers::JoinAll();
            world.Update(0.01);
            world.EndFrame();
        }
        EXPECT_EQ(answer.calls, 1);
        EXPECT_NE(answer.samples == nullptr, answer.error.empty());
        return answer;
    }
};

TEST_F(FileLoading, KnowsItsFormatsByTheirEnding) {
    for (const char* name : {"a.WAV", "b.Ogg", "folder.old/c.mp3"}) EXPECT_TRUE(AudioFileLoader::IsSupported(name));
    for (const char* name : {"a.wave", "wav", "", "a.flac"}) EXPECT_FALSE(AudioFileLoader::IsSupported(name));
    EXPECT_EQ(AudioFileLoader::ExtensionsLabel(), "WAV, MP3, OGG");
}

TEST_F(FileLoading, GivesMonoSamplesAtTheFilesRate) {
    const std::vector<float> stereo(2 * 44'100, 0.25f);
    const auto wav = Load("Sound.WAV", SoundFile(SF_FORMAT_WAV | SF_FORMAT_PCM_16, 2, 22'050, stereo).bytes);
    EXPECT_EQ(wav.samples->Length(), 44'100);
    EXPECT_EQ(wav.samples->SampleRate(), 22'050);
    const auto mp3 = Load("sound.mp3", SoundFile(SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 2, 44'100, stereo).bytes);
    EXPECT_NEAR(mp3.samples->Duration(), 1, 0.06);
    EXPECT_EQ(mp3.samples->SampleRate(), 44'100);
    EXPECT_TRUE(Load("sound.ogg", SoundFile(SF_FORMAT_OGG | SF_FORMAT_VORBIS, 1, 44'100, stereo).bytes).samples);
}

TEST_F(FileLoading, SaysWhyAFileGivesNoSound) {
    const int pcm = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    EXPECT_EQ(Load("missing.mp3", {}).error, "fichier introuvable");
    EXPECT_EQ(Load("", {}).error, "fichier introuvable");
    EXPECT_EQ(Load("sound.flac", {1}).error, "format non gere (.flac)");
    EXPECT_EQ(Load("empty.wav", SoundFile(pcm, 1, 44'100, {}).bytes).error, "WAV illisible");
    EXPECT_EQ(Load("slow.wav", SoundFile(pcm, 1, 999, {1, 1}).bytes).error, "WAV illisible");
    EXPECT_NE(Load("junk.ogg", ByteList(999, 7)).error, "");
    EXPECT_EQ(Load("empty.ogg", SoundFile(SF_FORMAT_OGG | SF_FORMAT_VORBIS, 1, 44'100, {}).bytes).error,
              "decodage vide");
}

}  // namespace
}  // namespace tovrik
