#include "engine/base/Resources.h"

#include "audio/WavCodec.h"
#include "engine/base/Log.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Pictures.h"
#include "engine/scene/World.h"
#include "engine/sound/AudioClip.h"
#include "engine/space/Model.h"
#include "tests/Fixtures.h"
#include "tests/Root.h"

namespace tovrik {

class ResourcesTest : public CleanProcess {
protected:
    ResourcesTest() {
        Resources::SetFolders({folder / "assets", folder / "generated"});
        for (const char* name : {"assets/Audio/b.ogg", "generated/Audio/b.ogg", "generated/Audio/a.mp3",
                                 "assets/Audio/B.ogg", "assets/Audio/readme.txt", "assets/Audio/a.x.ogg", "secret.txt"})
            Files::Replace(folder / name, name);
        Files::Replace(folder / "assets/fr.json", "\uFEFF{}");
    }
    ~ResourcesTest() override { Resources::SetFolders({}); }
};

TEST_F(ResourcesTest, AssetsWinOverGeneratedOnes) {
    EXPECT_EQ(Resources::Find("Audio/b", {".wav", ".ogg"}), folder / "assets/Audio/b.ogg");
    EXPECT_EQ(Resources::Bytes("Audio/a", {".ogg", ".mp3"})->size(), std::string("generated/Audio/a.mp3").size());
    EXPECT_EQ(Resources::Text("fr"), "{}");
    EXPECT_EQ(Resources::All("Audio", {".ogg", ".mp3"}),
              (std::vector<std::string>{"Audio/B", "Audio/a", "Audio/a.x", "Audio/b"}));
    EXPECT_TRUE(Resources::All("Nowhere", {".ogg"}).empty());
    EXPECT_EQ(Resources::Folder(), folder / "assets");
}

TEST_F(ResourcesTest, MissingOnesAreSaidOnce) {
    LogCapture log;
    for (int i = 0; i < 3; ++i) EXPECT_FALSE(Resources::Text("de"));
    EXPECT_FALSE(Resources::Text("../secret"));
    EXPECT_FALSE(Resources::Text((folder / "secret").string()));
    EXPECT_EQ(log.Count("[Resources] Missing: de"), 1);
}

// A player's own file of the game's path may be broken, or of a kind that can't be read.
TEST_F(ResourcesTest, TheGamesOwnFileServesWhereAnotherIsBroken) {
    LogCapture log;
    World world;
    Interface interface;
    const auto put = [&](const char* name, const ByteList& broken, const ByteList& whole) {
        Files::Replace(folder / "assets/Own" / name, broken);
        Files::Replace(folder / "generated/Own" / name, whole);
    };
    Resources::SetFolders({});
    const ByteList model = Resources::Bytes("Props/Rose", {".glb"}).value();
    Resources::SetFolders({folder / "assets", folder / "generated"});
    const ByteList junk(50, 'x'), picture = PictureCodec::EncodePng(Pixels(40, 20));
    put("Model.glb", junk, model);
    put("Sound.wav", junk, WavCodec::Encode(AudioSamples::Make(std::vector(8000, 0.5f), 8000)));
    put("Junk.png", junk, picture);
    put("Cut.png", {picture.begin(), picture.begin() + 50}, picture);

    EXPECT_FALSE(Model::Load("Own/Model")->meshes.empty());
    EXPECT_TRUE(LoadAudioClip("Own/Sound"));
    EXPECT_TRUE(LoadMusic("Own/Sound"));
    EXPECT_EQ(Pictures::Load("Own/Junk").size, Vec2(40, 20));
    const Picture cut = Pictures::Load("Own/Cut");
    Pictures::Finish();
    EXPECT_FALSE(log.Has("nothing is shown"));
    for (const char* name : {"Own/Model", "Own/Sound", "Own/Junk", "Own/Cut"}) EXPECT_TRUE(log.Has(name)) << name;
}

TEST(ResourceFolders, AreFoundFromTheProgram) {
    EXPECT_TRUE(std::filesystem::equivalent(Resources::Folder() / "..", RepositoryRoot()));
}

}  // namespace tovrik
