#include <gtest/gtest.h>

#include "core/native/ChildProgram.h"
#include "core/native/FileDialogText.h"
#include "core/native/NativeFileDialog.h"
#include "core/native/NativeFileDrop.h"
#include "engine/base/Log.h"
#include "engine/device/AppPlatform.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

using Texts = std::vector<std::string>;

TEST(FileDialogText, OfWindows) {
    using namespace std::string_literals;
    using namespace std::string_view_literals;
    EXPECT_EQ(WindowsFilter("Sons", {"wav", "mp3"}),
              "Sons (*.wav;*.mp3)\0*.wav;*.mp3\0Tous les fichiers (*.*)\0*.*\0\0"s);
    EXPECT_EQ(ReadWindowsSelection(u"\0\0\0"sv), Texts{});
    EXPECT_EQ(ReadWindowsSelection(u"C:\\é.wav\0\0\0"sv), Texts{"C:\\é.wav"});
    EXPECT_EQ(ReadWindowsSelection(u"C:\\Sons\0a.wav\0b c.mp3\0\0x"sv),
              (Texts{"C:\\Sons\\a.wav", "C:\\Sons\\b c.mp3"}));
    EXPECT_EQ(ReadWindowsSelection(u"C:\\\0a.wav\0b.wav"sv), (Texts{"C:\\a.wav", "C:\\b.wav"}));
}

TEST(FileDialogText, OfMacOs) {
    EXPECT_EQ(MacScript("Choisir \"des\" sons\\", {"wav", "mp3"}),
              "set chosen to choose file with prompt \"Choisir 'des' sons\\\\\" of type {\"wav\", \"mp3\"}"
              " with multiple selections allowed\n"
              "set out to \"\"\nrepeat with f in chosen\nset out to out & POSIX path of f & linefeed\nend repeat\n"
              "return out");
    EXPECT_TRUE(MacScript("T", {"*"}).starts_with("set chosen to choose file with prompt \"T\" with multiple"));
}

TEST(ChildProgram, GetsItsInputAndGivesItsAnswer) {
    const std::string script = "echo lost >&2; cat; printf '%s' \"$1\"; exit 3";
    const ProgramAnswer answer = RunProgram("sh", {"-c", script, "sh", "$HOME; \"quoted\""}, "typed\n");
    EXPECT_EQ(answer.exitCode, 3);
    EXPECT_EQ(answer.output, "typed\n$HOME; \"quoted\"");
    EXPECT_EQ(RunProgram("sh", {"-c", "kill -9 $$"}, "never read").exitCode, -1);
    EXPECT_EQ(RunProgram("head", {"-c", "300000", "/dev/zero"}).output.size(), 300'000);
    EXPECT_THROW(RunProgram("no-such-program", {}), std::system_error);
    EXPECT_THROW(RunProgram("cat", {}, std::string(1'000'000, 'x')), std::system_error);
}

struct FileDialog : CleanProcess {
    LogCapture log;
    FileDialog() { AppPlatform::IsMobile = false; }

    // The desktop's dialog program, played by a shell script.
    void Install(const std::string& script, const std::string& shell = "/bin/sh") const {
        const Path program = folder / "bin" / "zenity";
        Files::Replace(program, "#!" + shell + "\n" + script);
        std::filesystem::permissions(program, std::filesystem::perms::owner_all);
        setenv("PATH", ((folder / "bin").string() + ":/usr/bin:/bin").c_str(), 1);
    }
    static std::vector<Path> Open() { return NativeFileDialog::OpenFiles("Choisir", "Sons", {"wav", "mp3"}); }
};

TEST_F(FileDialog, GivesWhatThePlayerChooses) {
    Install("printf '/sons/été.wav\\n/sons/b c.mp3\\n'; for a; do echo \"$a\"; done > " + folder.string() + "/asked");
    EXPECT_TRUE(NativeFileDialog::IsSupported());
    EXPECT_EQ(Open(), (std::vector<Path>{"/sons/été.wav", "/sons/b c.mp3"}));
    const std::string asked = Files::ReadText(folder / "asked").value_or("");
    EXPECT_NE(asked.find("--title=Choisir\n--file-filter=Sons | *.wav *.mp3\n"), asked.npos) << asked;
    AppPlatform::IsMobile = true;
    EXPECT_FALSE(NativeFileDialog::IsSupported());
    EXPECT_TRUE(Open().empty());
}

TEST_F(FileDialog, GivesNothingWhenCancelledOrBroken) {
    Install("echo /half; exit 1");
    EXPECT_TRUE(Open().empty());
    EXPECT_TRUE(log.Entries().empty());
    Install("", "/no/such/shell");
    EXPECT_TRUE(Open().empty());
    EXPECT_EQ(log.Count("[Fichiers] Selecteur indisponible : "), 1);
}

TEST(FileDrop, GivesDropsInTheirOrder) {
    NativeFileDrop::Dropped dropped;
    EXPECT_FALSE(NativeFileDrop::TryDequeue(dropped));
    NativeFileDrop::Push({});
    NativeFileDrop::Push({"a", "b"}, {3, 4});
    NativeFileDrop::Push({"c"});
    ASSERT_TRUE(NativeFileDrop::TryDequeue(dropped));
    EXPECT_EQ(dropped.paths, (std::vector<Path>{"a", "b"}));
    EXPECT_TRUE(dropped.hasPoint);
    EXPECT_EQ(dropped.screenPoint, (Vec2{3, 4}));
    ASSERT_TRUE(NativeFileDrop::TryDequeue(dropped));
    EXPECT_FALSE(dropped.hasPoint);
    EXPECT_FALSE(NativeFileDrop::TryDequeue(dropped));
    EXPECT_TRUE(dropped.paths.empty());
}

}  // namespace
}  // namespace tovrik
