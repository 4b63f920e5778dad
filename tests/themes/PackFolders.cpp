#include "themes/PackFolders.h"

#include "engine/base/Workers.h"
#include "tests/Fixtures.h"

namespace tovrik {

struct PackFoldersTest : CleanProcess {};

TEST_F(PackFoldersTest, APackMayComeAndGoFasterThanItsFilesAreDeleted) {
    const Path root = folder / "Packs", pack = root / "7";
    for (int i = 0; i < 20; ++i) {
        for (int sound = 0; sound < 10; ++sound) Files::Replace(pack / std::to_string(sound), "a sound");
        Files::Replace(pack / "theme.json", "{}");
        EXPECT_TRUE(PackFolders::Delete(pack, "[Themes]"));
        EXPECT_FALSE(PackFolders::IsPack(pack));
    }
    EXPECT_FALSE(PackFolders::Delete(pack, "[Themes]"));
    Workers::JoinAll();
    EXPECT_TRUE(Files::Folders(root).empty());
}

}  // namespace tovrik
