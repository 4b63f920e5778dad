#include "core/session/SaveReset.h"
#include "tests/Fixtures.h"
#include "themes/FolderThemeSource.h"
#include "themes/ThemeArrivalMemory.h"
#include "themes/ThemeCatalog.h"
#include "themes/ThemeSelectionMemory.h"

namespace tovrik {

struct PackMemories : CleanProcess {
    PackMemories() {
        ThemeArrivalMemory::ResetState();
        SaveReset::ResetState();
        ThemeCatalog::ResetState();
    }
    ~PackMemories() override { ThemeCatalog::ResetState(); }
};

TEST_F(PackMemories, ArrivalsAreStampedOnce) {
    Settings::SetText(ThemeArrivalMemory::Key, "a|b|123\n|5\nc|\nd|x\ne\n\nf| +7 \nf|8");
    EXPECT_EQ(ThemeArrivalMemory::ArrivedAt("a|b"), 123);
    EXPECT_EQ(ThemeArrivalMemory::ArrivedAt("f"), 8);
    for (const char* id : {"", "c", "d", "e"})
        EXPECT_EQ(ThemeArrivalMemory::ArrivedAt(id), ThemeArrivalMemory::Unknown) << id;

    ThemeArrivalMemory::NoteArrivals({"x", "", "f", "y"});
    const std::int64_t now = ThemeArrivalMemory::ArrivedAt("x");
    EXPECT_EQ(ThemeArrivalMemory::ArrivedAt("y"), now);
    EXPECT_EQ(ThemeArrivalMemory::ArrivedAt("f"), 8);
    ThemeArrivalMemory::Prune({"x", "f"});
    ThemeArrivalMemory::ResetState();
    EXPECT_EQ(Settings::GetText(ThemeArrivalMemory::Key), "f|8\nx|" + std::to_string(now));
    EXPECT_EQ(ThemeArrivalMemory::ArrivedAt("x"), now);

    ThemeArrivalMemory::Install();
    SaveReset::Wipe("essai");
    EXPECT_EQ(ThemeArrivalMemory::ArrivedAt("x"), ThemeArrivalMemory::Unknown);
}

TEST_F(PackMemories, TheLastSelectionIsOfferedAgain) {
    for (const std::string id : {"a", "b", "c"}) {
        Files::Replace(folder / "Packs" / id / "theme.json",
                       R"({"id":")" + id + R"(","sounds":[{"id":"s","file":"a.wav"}]})");
        Files::Replace(folder / "Packs" / id / "a.wav", "RIFF");
    }
    ThemeCatalog::AddSource(std::make_shared<FolderThemeSource>((folder / "Packs").string()));
    ThemeSelectionMemory::Remember({"c|7|1-abc", "gone", "c", "", "a"});
    EXPECT_EQ(Settings::GetText(ThemeSelectionMemory::Key), "c\ngone\na");
    EXPECT_EQ(ThemeSelectionMemory::Recall(), (std::vector<std::string>{"c", "a"}));
    ThemeSelectionMemory::Remember({});
    EXPECT_TRUE(ThemeSelectionMemory::Recall().empty());
}

}  // namespace tovrik
