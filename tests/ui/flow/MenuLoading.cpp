#include "backend/RokiBucks.h"
#include "backend/SeasonPass.h"
#include "backend/TovrikBackend.h"
#include "core/switches/MetaFeatures.h"
#include "tests/ui/flow/FlowFixture.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/flow/MenuLoadingScreen.h"

namespace tovrik {

struct MenuLoading : FlowFixture {
    MenuLoading() {
        TovrikBackend::ResetConnectionState();
        MetaFeatures::ResetState();
        MenuLoadingScreen::ResetState();
    }
    ~MenuLoading() override {
        MetaFeatures::ResetState();
        TovrikBackend::ResetConnectionState();
        MenuLoadingScreen::ResetState();
    }
    static std::string Text(const char* name) {
        return MenuLoadingScreen::Instance()->node->FindNode(name)->Find<Label>()->Text();
    }
    // Until it has gone, or the seconds are over.
    double TimeShown(double most) {
        const double since = world.realTime;
        while (MenuLoadingScreen::Showing() && world.realTime < since + most) Pass(0.05);
        return world.realTime - since;
    }
};

TEST_F(MenuLoading, GivesUpWhatNeverComes) {
    MenuLoadingScreen::ShowAtLaunch();
    Pass(5);
    EXPECT_EQ(Text("Status"), Localized::Get("loading.settings"));
    EXPECT_LT(std::stoi(Text("Percent")), 95);
    EXPECT_NEAR(TimeShown(60) + 5, MenuLoadingScreen::HardCapSeconds + 0.5, 0.5);  // no backend, no identity
    EXPECT_TRUE(
        log.Has("[Chargement] Plafond de 15s atteint : le menu s'affiche avec ce qui est arrive. Encore en "
                "attente : " +
                Localized::Get("loading.settings")));
    EXPECT_TRUE(log.Has("[Chargement] Menu pret en "));
    MenuLoadingScreen::ShowAtLaunch();  // once a run
    EXPECT_FALSE(MenuLoadingScreen::Showing());
}

// The veil shows the logo that they look over.
TEST_F(MenuLoading, NobodyAppearsBeforeTheLogo) {
    SceneLoader::Instance()->Load(SceneNames::MainMenu);
    MenuLoadingScreen::ShowAtLaunch();
    const auto shows = [](const char* name) {
        return MenuLoadingScreen::Instance()->node->FindNode(name)->IsActiveSelf();
    };
    while (SceneLoader::Instance()->IsLoading()) {
        EXPECT_FALSE(shows("Logo") || shows("Stickers"));
        Pass(0.05);
    }
    Pass(0.1);
    EXPECT_TRUE(shows("Logo") && shows("Stickers"));
}

TEST_F(MenuLoading, AWallTakesItsPlaceAtOnce) {
    MenuLoadingScreen::ShowAtLaunch();
    Pass(1);
    ConfirmDialog::BlockOne("Banned", "", "", {});
    Pass(0.05);
    EXPECT_FALSE(MenuLoadingScreen::Showing());
    EXPECT_TRUE(log.Has("[Chargement] Ecran retire : un mur est tombe."));
}

TEST_F(MenuLoading, AKnownPlayerIsWaitedForLonger) {
    Session().ApplyPlatformIdentity("anna", "Anna", "");
    MetaFeatures::Apply(true);
    MenuLoadingScreen::ShowAtLaunch();
    Pass(7.5);
    EXPECT_FLOAT_EQ(MenuLoadingScreen::EverythingSettled(7.5).progress, 0.25f);  // who it is
    Pass(1);
    EXPECT_FLOAT_EQ(MenuLoadingScreen::EverythingSettled(8.5).progress, 0.75f);  // connection and profile given up
    EXPECT_EQ(MenuLoadingScreen::EverythingSettled(8.5).status, Localized::Get("loading.settings"));
}

TEST_F(MenuLoading, TheDemonstrationWaitsForNothing) {
    MenuLoadingScreen::Preview();
    int last = 0;
    while (MenuLoadingScreen::Showing()) {
        const int percent = std::stoi(Text("Percent"));
        EXPECT_GE(percent, last);
        last = percent;
        Pass(0.05);
        ASSERT_LT(world.realTime, 10);
    }
    EXPECT_EQ(last, 100);
}

}  // namespace tovrik
