#include "tests/ui/flow/FlowFixture.h"
#include "ui/flow/MainMenuScreen.h"

namespace tovrik {

struct Menu : FlowFixture {
    MainMenu look{};
    void Open() {
        Canvas* canvas = AddCanvas(world.scene, "Menu");
        look = AddMainMenu(canvas);
        canvas->node->Add<MainMenuScreen>(look);
        Pass(0.05);
    }
};

TEST_F(Menu, ACodeIsReadAsItWasMeant) {
    for (const auto& [typed, meant] :
         {std::pair{"  ab-c 12 ", "ABC12"}, {"---", ""}, {" \t", ""}, {"", ""}, {"é_٣", "É٣"}})
        EXPECT_EQ(MainMenuScreen::Normalize(typed), meant);
}

TEST_F(Menu, EachWayInBecomesARequest) {
    Open();
    Press(look.playButton);
    EXPECT_TRUE(look.joinPanel->node->IsActive());
    look.joinCodeField->SetText("--");
    Press(look.joinCodeButton);
    EXPECT_EQ(scenes, "");
    look.joinCodeField->SetText("eab-cde");
    Press(look.joinCodeButton);
    EXPECT_EQ(Session().RoomIntent(), RoomIntent::JoinByCode);
    EXPECT_EQ(Session().RoomCodeToJoin(), "EABCDE");
    EXPECT_EQ(scenes, SceneNames::Matchmaking);
}

TEST_F(Menu, WithoutAChoiceOfModesARoomIsClassic) {
    Session().SetPrizeWanted(50);
    Session().SetRoomModeWanted(RoomMode::Versus);
    Open();
    Press(look.createRoomButton);
    EXPECT_EQ(Session().RoomIntent(), RoomIntent::CreateRoom);
    EXPECT_EQ(Session().RoomModeWanted(), RoomMode::Classic);
    EXPECT_EQ(Session().PrizeWanted(), 0);
    EXPECT_TRUE(Session().RoomShouldBePublic());
    EXPECT_EQ(scenes, SceneNames::Matchmaking);
}

}  // namespace tovrik
