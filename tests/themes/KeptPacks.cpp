#include "themes/KeptPacks.h"

#include "audio/WavCodec.h"
#include "engine/base/Log.h"
#include "tests/Fixtures.h"
#include "themes/FolderThemeSource.h"
#include "themes/ThemeCatalog.h"

namespace tovrik {

struct ManyPacks : CleanProcess {
    const Path root = folder / "Packs";
    LogCapture log;

    ManyPacks() {
        for (const char* id : {"ant", "bee", "cow", "dog"}) Write(id, id);
        ThemeCatalog::AddSource(std::make_shared<FolderThemeSource>(root.string()));
    }
    void Write(const std::string& id, const std::string& name) const {
        Files::Replace(root / id / "a.wav", WavCodec::Encode(AudioSamples::Make({0.5f, 0.5f}, 8000)));
        Files::Replace(root / id / "theme.json",
                       R"({"id":")" + id + R"(","name":")" + name + R"(","sounds":[{"id":"a","file":"a.wav"}]})");
    }
    // The packs that the next look reads anew.
    static std::string ReadAnew() {
        const std::vector<SoundThemeRef> before = ThemeCatalog::Themes();
        ThemeCatalog::Invalidate();
        std::string anew;
        for (const SoundThemeRef& pack : ThemeCatalog::Themes())
            if (std::ranges::find(before, pack) == before.end()) anew += pack->FallbackDisplayName() + " ";
        return anew;
    }
};

TEST_F(ManyPacks, OnlyThoseThatHaveChangedAreReadAgain) {
    EXPECT_EQ(ReadAnew(), "");
    Write("bee", "Bee");  // in its place
    Write("cat", "cat");
    Files::DeleteFolder(root / "dog");
    Write("new", "Cow");  // another folder takes the place of one
    Files::Replace(root / "new" / "theme.json", *Files::ReadText(root / "new" / "theme.json"));
    ASSERT_TRUE(Files::Swap(root / "new", root / "cow"));
    EXPECT_EQ(ReadAnew(), "Bee cat Cow ");
    EXPECT_FALSE(ThemeCatalog::Find("dog"));
    EXPECT_EQ(ReadAnew(), "");
}

TEST_F(ManyPacks, TwoSourcesOfOneFolderShareItsPacks) {
    ThemeCatalog::AddSource(std::make_shared<FolderThemeSource>(root.string()));
    ThemeCatalog::Themes();
    EXPECT_EQ(ReadAnew(), "");
}

TEST_F(ManyPacks, ASoundThatCouldNotBeReadIsTriedAgainAndOneThatIsPlayedStays) {
    EXPECT_TRUE(ThemeCatalog::Find("bee")->Sounds()[0]->ReferenceClip());
    const SoundReferenceRef sound = ThemeCatalog::Find("ant")->Sounds()[0];
    const Path file = root / "ant" / "a.wav", away = folder / "away.wav";
    std::filesystem::rename(file, away);
    EXPECT_FALSE(sound->ReferenceClip());
    std::filesystem::rename(away, file);
    EXPECT_EQ(ReadAnew(), "ant ");
    EXPECT_TRUE(ThemeCatalog::Find("ant")->Sounds()[0]->ReferenceClip());
}

}  // namespace tovrik
