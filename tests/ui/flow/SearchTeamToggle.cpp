// The switch "looking for teammates".
#include "ui/flow/SearchTeamToggle.h"

#include "backend/DiscordReward.h"
#include "backend/LookingForMates.h"
#include "engine/device/AppPlatform.h"
#include "tests/ui/flow/FlowFixture.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/social/DiscordPanel.h"

namespace tovrik {

struct SearchTeamToggleTest : FlowFixture {
    Button* button = nullptr;
    SearchTeamToggle* Open(bool isOnPhone) {
        AppPlatform::IsMobile = isOnPhone;
        button = Add<Button>(AddCanvas(world.scene, "Menu"), "Search");
        return button->node->Add<SearchTeamToggle>(button->Also<Image>());
    }
    void Answer(const char* name) {
        Pass(0.3);
        Press(ConfirmDialog::Instance()->node->FindNode(name)->Find<Button>());
    }
    ~SearchTeamToggleTest() override { AppPlatform::Reset(); }
};

TEST_F(SearchTeamToggleTest, AsksBeforeItAnnouncesAndRestsAfterEachChange) {
    DiscordReward::MarkLoggedIn("77", "ada");
    Open(false);
    Press(button);
    Answer("Cancel");
    EXPECT_FALSE(LookingForMates::Active());
    Press(button);
    Answer("Confirm");
    EXPECT_TRUE(LookingForMates::Active());
    Press(button);
    EXPECT_TRUE(LookingForMates::Active()) << "too soon";
    Pass(4);
    Press(button);
    EXPECT_FALSE(LookingForMates::Active()) << "without a question";
}

TEST_F(SearchTeamToggleTest, WantsALinkedAccountAndIsNeverSeenOnPhones) {
    Open(false);
    Press(button);
    EXPECT_TRUE(IsShown<DiscordPanel>());
    EXPECT_FALSE(IsShown<ConfirmDialog>());
    Open(true);
    EXPECT_FALSE(button->node->IsActive());
}

}  // namespace tovrik
