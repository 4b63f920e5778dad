#include "engine/device/AppPlatform.h"
#include "engine/device/Application.h"
#include "engine/scene/Objects.h"
#include "engine/scene/Scenes.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

using ApplicationTest = CleanProcess;

TEST_F(ApplicationTest, QuittingMayBeHeldAndAskedAgain) {
    World w;
    std::string trace;
    bool isHeld = true;
    auto filter = Application::WantsToQuit.On([&](Application::QuitRequest* request) {
        trace += "asked ";
        if (isHeld) request->Refuse();
    });
    auto last = Application::Quitting.On([&] {
        trace += "quitting ";
        Settings::SetInt("last.words", 7);
        EXPECT_TRUE(Application::IsQuitting());
        EXPECT_TRUE(w.quitting);
    });
    EXPECT_FALSE(Application::DecideQuit());
    Application::Quit();
    EXPECT_EQ(trace, "") << "decided at the end of the frame";
    EXPECT_FALSE(Application::DecideQuit());
    EXPECT_FALSE(Application::DecideQuit()) << "a refused request is over";
    isHeld = false;
    Application::Quit();
    EXPECT_TRUE(Application::DecideQuit());
    EXPECT_TRUE(Application::DecideQuit());
    EXPECT_EQ(trace, "asked asked quitting ");
    Settings::Reload();
    EXPECT_EQ(Settings::GetInt("last.words"), 7) << "what was unsaved is written";
}

TEST_F(ApplicationTest, CommandLineAndFocus) {
    Application::SetCommandLine({"--room", "ABCD", "--mute", "--name"});
    EXPECT_TRUE(Application::HasArgument("--mute"));
    EXPECT_FALSE(Application::HasArgument("--Mute"));
    EXPECT_EQ(Application::ArgumentAfter("--room"), "ABCD");
    EXPECT_EQ(Application::ArgumentAfter("--name"), "");

    std::string trace;
    auto focus = Application::FocusChanged.On([&](bool hasFocus) { trace += hasFocus ? "front " : "back "; });
    Application::SetFocus(true);
    Application::SetFocus(false);
    Application::SetFocus(true);
    EXPECT_EQ(trace, "back front ");
}

TEST_F(ApplicationTest, AResetIsANewProcess) {
    Application::SetCommandLine({"--mute"});
    Application::Quit();
    EXPECT_TRUE(Application::DecideQuit());
    AppPlatform::IsMobile = false;
    Scenes::Register("01_Menu", [](Node*) {});
    ResetEngine();
    EXPECT_FALSE(Application::IsQuitting());
    EXPECT_FALSE(Application::HasArgument("--mute"));
    EXPECT_TRUE(AppPlatform::IsMobile);
    EXPECT_FALSE(Scenes::IsKnown("01_Menu"));
}

}  // namespace
}  // namespace tovrik
