#include "engine/base/Resources.h"

#include "engine/base/Log.h"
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

TEST(ResourceFolders, AreFoundFromTheProgram) {
    EXPECT_TRUE(std::filesystem::equivalent(Resources::Folder() / "..", RepositoryRoot()));
}

}  // namespace tovrik
