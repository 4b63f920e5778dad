#include "engine/base/Files.h"

#include <cstdlib>
#include <fstream>

#include "engine/base/DataFolder.h"
#include "tests/Fixtures.h"

namespace tovrik {

namespace fs = std::filesystem;

class FilesTest : public CleanProcess {
protected:
    std::vector<std::string> Names(const std::vector<Path>& paths) {
        std::vector<std::string> names;
        names.reserve(paths.size());
        for (const Path& path : paths) names.push_back(path.filename());
        return names;
    }
    void Write(const Path& at, std::string_view text) { ASSERT_TRUE(Files::Replace(folder / at, text)); }
    std::string Read(const Path& at) { return Files::ReadText(folder / at).value_or("none"); }
};

TEST_F(FilesTest, DataFolderFollowsTheDesktopsRules) {
    EXPECT_EQ(Files::DataFolder(), folder);
    EXPECT_TRUE(fs::is_directory(folder));
    Files::SetDataFolder({});
    setenv("XDG_DATA_HOME", (folder / "data").c_str(), 1);
    EXPECT_EQ(Files::DataFolder(), folder / "data/tovrik");
    setenv("XDG_DATA_HOME", "not/absolute", 1);
    setenv("HOME", folder.c_str(), 1);
    EXPECT_EQ(Files::DataFolder(), folder / ".local/share/tovrik");
}

TEST_F(FilesTest, TheDataFolderBelongsToOneProgramAtATime) {
    EXPECT_TRUE(ClaimDataFolder());
    EXPECT_FALSE(ClaimDataFolder()) << "a second claim stands for a second program";
    Files::SetDataFolder(folder / "another");
    EXPECT_TRUE(ClaimDataFolder());
}

TEST_F(FilesTest, ReplacesWholeFiles) {
    Write("new/folder/a.txt", "old");
    Write("new/folder/a.txt", "");
    EXPECT_EQ(Read("new/folder/a.txt"), "");
    EXPECT_EQ(Names(Files::List(folder / "new/folder")), std::vector<std::string>{"a.txt"});  // nothing left beside it
    EXPECT_FALSE(Files::Replace(folder / "new/folder", "text"));                              // a folder stays
    EXPECT_FALSE(Files::Replace("/proc/nowhere/a", "text"));
    EXPECT_EQ(Names(Files::List(folder / "new")), std::vector<std::string>{});
}

TEST_F(FilesTest, LeftoversOfAKilledProcessWithTheSameNumberAreNoObstacle) {
    const Path file = folder / "settings.json";
    ASSERT_TRUE(Files::Replace(file, "old"));
    for (int i = 1; i <= 2000; ++i)
        std::ofstream(file.string() + ".new-" + std::to_string(getpid()) + "-" + std::to_string(i)) << "half";
    EXPECT_TRUE(Files::Replace(file, "new"));
    EXPECT_EQ(Files::ReadText(file), "new");
}

TEST_F(FilesTest, WhatAKilledProcessLeftHalfWrittenIsCleared) {
    const std::string dead = "a.txt.new-1999999999-1", living = "a.txt.new-" + std::to_string(getpid()) + "-0";
    for (const std::string& name : {std::string("a.txt"), std::string("b.new-"), dead, living}) Write(name, "text");
    Files::DeleteHalfWritten(folder);
    EXPECT_EQ(Names(Files::List(folder)), (std::vector<std::string>{"a.txt", living, "b.new-"}));
}

TEST_F(FilesTest, ReadsOnlyFilesWithinTheLimit) {
    Write("a", "12345");
    EXPECT_EQ(Files::ReadText(folder / "a", 5), "12345");
    EXPECT_FALSE(Files::ReadText(folder / "a", 4));
    EXPECT_FALSE(Files::Read(folder / "none"));
    EXPECT_FALSE(Files::Read(folder));
}

TEST_F(FilesTest, ListsInOrdinalOrder) {
    for (const char* name : {"b", "B", "a", "é", "10", "9"}) {
        Write(Path("files") / name, "");
        Write(Path("folders") / name / "x", "");
    }
    const std::vector<std::string> ordered = {"10", "9", "B", "a", "b", "é"};
    EXPECT_EQ(Names(Files::List(folder / "files")), ordered);
    EXPECT_EQ(Names(Files::Folders(folder / "folders")), ordered);
    EXPECT_TRUE(Files::Folders(folder / "files").empty());
    EXPECT_TRUE(Files::List(folder / "none").empty());
}

TEST_F(FilesTest, DeletesFoldersButNotWhatTheyLinkTo) {
    Write("kept/a", "kept");
    Write("gone/b", "");
    fs::create_directory_symlink(folder / "kept", folder / "gone/link");
    EXPECT_TRUE(Files::DeleteFolder(folder / "gone"));
    EXPECT_TRUE(Files::DeleteFolder(folder / "gone"));  // nothing is left: fine
    EXPECT_EQ(Read("kept/a"), "kept");
    EXPECT_FALSE(Files::DeleteFolder(""));
    EXPECT_FALSE(Files::Delete(folder / "kept"));
    EXPECT_TRUE(Files::Delete(folder / "kept/a"));
    EXPECT_FALSE(Files::Delete(folder / "kept/a"));
}

TEST_F(FilesTest, SwapsWholeFoldersOrLeavesTheOld) {
    Write("staged/a", "new");
    EXPECT_TRUE(Files::Swap(folder / "staged", folder / "packs/x"));
    Write("staged/b", "newer");
    EXPECT_TRUE(Files::Swap(folder / "staged/", folder / "packs/x/"));
    EXPECT_EQ(Read("packs/x/b"), "newer");
    EXPECT_EQ(Read("packs/x/a"), "none");
    EXPECT_FALSE(fs::exists(folder / "staged"));
    std::string missing, impossible;
    EXPECT_FALSE(Files::Swap(folder / "staged", folder / "packs/x", &missing));
    EXPECT_FALSE(Files::Swap(folder / "packs", folder / "packs/x", &impossible));  // into itself
    EXPECT_EQ(missing, "No such file or directory");
    EXPECT_EQ(impossible, "Invalid argument");
    EXPECT_EQ(Read("packs/x/b"), "newer");
    EXPECT_EQ(Names(Files::Folders(folder / "packs")), std::vector<std::string>{"x"});
}

TEST_F(FilesTest, WhatAKilledProcessLeftIsTidiedAtTheNextStart) {
    const std::string gone = ".new-999999999-1", running = ".new-" + std::to_string(getppid()) + "-1";
    Write("packs/a" + gone + "/x", "the only one");
    Write("packs/b" + gone + "/x", "old");
    Write("packs/b/x", "new");
    Write("packs/c" + running + "/x", "being swapped");
    Files::FinishSwaps(folder / "packs");
    EXPECT_EQ(Names(Files::Folders(folder / "packs")), (std::vector<std::string>{"a", "b", "c" + running}));
    EXPECT_EQ(Read("packs/a/x"), "the only one");
    EXPECT_EQ(Read("packs/b/x"), "new");

    const Path own = Files::NewTemporaryFolder();
    EXPECT_NE(own, Files::NewTemporaryFolder());
    Write("temporary/draft" + running + "/x", "");
    Write("temporary/draft" + gone + "/x", "");
    Write("temporary/pack.zip", "");
    Files::SweepTemporary();
    EXPECT_EQ(Names(Files::Folders(Files::TemporaryFolder())), std::vector<std::string>{"draft" + running});
    EXPECT_TRUE(Files::List(Files::TemporaryFolder()).empty());
}

TEST_F(FilesTest, OutsideNamesStayInTheirFolder) {
    EXPECT_EQ(Files::SafeName("../a\\b\n/é😀"), "..abé😀");
    for (const char* name : {"", ".", "..", "/", "./", "/../", "\n"}) EXPECT_EQ(Files::SafeName(name), "") << name;

    Write("packs/x/a", "");
    Write("packs-other/a", "");
    fs::create_directory_symlink(folder, folder / "packs/out");
    EXPECT_TRUE(Files::IsInside(folder / "packs/x/a", folder / "packs/"));
    EXPECT_TRUE(Files::IsInside(folder / "packs/not/there", folder / "packs"));
    EXPECT_FALSE(Files::IsInside(folder / "packs/../packs-other/a", folder / "packs"));
    EXPECT_FALSE(Files::IsInside(folder / "packs-other/a", folder / "packs"));
    EXPECT_FALSE(Files::IsInside(folder / "packs/out/packs-other", folder / "packs"));
    EXPECT_FALSE(Files::IsInside(folder / "packs", folder / "packs"));
}

}  // namespace tovrik
