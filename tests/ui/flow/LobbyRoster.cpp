// Who sits at the lobby's table, and what the host can do with them.
#include "tests/ui/flow/LobbyFixture.h"

namespace tovrik {

struct LobbyRoster : LobbyFixture {};

TEST_F(LobbyRoster, NamesFromOutsideAreDrawnAsTheyAre) {
    room.Seat("<size=300>Bob</size>");
    room.Seat(" ");
    Open();
    EXPECT_EQ(NameOn("Row_1"), "<size=300>Bob</size>");
    EXPECT_FALSE(world.FindNode("Row_1")->Find<PlayerLobbyRowUI>()->seat.name->Get().markup);
    EXPECT_EQ(NameOn("Row_2"), "Player 3");
}

// Its layout would hold up everybody's lobby, again and again.
TEST_F(LobbyRoster, WhatAGuestSaysToLackIsOneShortLine) {
    room.Seat("Bob");
    room.lacking = {1};
    room.lackingPacks[1].assign(128, "zoe_" + std::string(2000, 'x'));
    room.lackingPacks[1].front() = "zoe_big\ncats";
    Open();
    const std::string told = world.FindNode("Row_1")->Find<PlayerLobbyRowUI>()->seat.status->Text();
    EXPECT_TRUE(told.starts_with("Missing: Big cats, Xxx")) << told;
    EXPECT_LT(told.size(), 200U);
}

TEST_F(LobbyRoster, WhoeverCameBackWhileTheSceneWasLoadingIsSeenAsTheyAreNow) {
    Session().State().AddPlayer(std::make_shared<TovrikPlayer>("id-Ada", "Ada", true, false));
    Open();
    EXPECT_EQ(Session().State().Players(), room.players) << "she is the host now";
}

TEST_F(LobbyRoster, AGuestIsSentAwayByTheSecondPress) {
    room.Seat("Bob");
    room.Seat("Cleo");
    Open();
    PressRemove("Row_1");
    EXPECT_EQ(NameOn("Row_1"), Localized::Format("lobby.confirmKick", "Bob"));
    PressRemove("Row_2");
    EXPECT_EQ(NameOn("Row_1"), "Bob") << "the question is asked for one at a time";
    room.PlayerJoined.Raise(room.Seat("Dan"));
    EXPECT_EQ(NameOn("Row_2"), "Cleo") << "the table has changed";
    PressRemove("Row_2");
    PressRemove("Row_2");
    EXPECT_EQ(room.removed, "") << "two quick taps are no answer to the question";
    Pass(0.3);
    PressRemove("Row_2");
    EXPECT_EQ(room.removed, "Cleo!");
    EXPECT_EQ(NameOn("Row_2"), "Dan");

    room.isHost = false;
    room.ContentReadinessChanged.Raise();
    EXPECT_FALSE(world.FindNode("Row_1")->Find<PlayerLobbyRowUI>()->seat.remove->node->IsActive());
}

TEST_F(LobbyRoster, APressOutlivesWhatTheRoomTellsMeanwhile) {
    room.Seat("Bob");
    Open();
    screen.Point(world.FindNode("Row_1")->Find<PlayerLobbyRowUI>()->seat.remove->rect->OnScreen().Out({}));
    screen.Press();
    room.ContentReadinessChanged.Raise();
    Pass(0.1);
    screen.Release();
    EXPECT_EQ(NameOn("Row_1"), Localized::Format("lobby.confirmKick", "Bob"));
}

TEST_F(LobbyRoster, TeamsSitOnTheirSides) {
    room.mode = RoomMode::Versus;
    room.players.clear();
    for (const char* name : {"Ada", "Bob", "Cleo"}) room.Seat(name, room.players.empty());
    Open();
    EXPECT_EQ(Roster(), "Row_1 Free Row_Versus Row_0 Row_2");
    EXPECT_EQ(Hint(), Localized::Get("lobby.needTeams"));
    room.PlayerJoined.Raise(room.Seat("Dan"));
    EXPECT_EQ(Roster(), "Row_1 Row_3 Row_Versus Row_0 Row_2");
    EXPECT_EQ(Hint(), Localized::Format("lobby.readyWhenYouAre", 4, 4));

    room.teams = {TeamSide::Red, TeamSide::Red, TeamSide::Red, TeamSide::Blue};
    room.TeamsChanged.Raise();
    EXPECT_EQ(Roster(), "Row_0 Row_1 Row_2 Row_Versus Row_3");
    const auto middle = [&](const char* name) { return world.FindNode(name)->rect->OnScreen().origin.x; };
    EXPECT_NEAR(middle("Red"), middle("Row_1"), 1) << "its name hangs over all of the team";
}

TEST_F(LobbyRoster, EveryChangeAtTheTableIsAnsweredWithWhatIsMissingHere) {
    Open();
    const int atFirst = room.reports;
    EXPECT_GE(atFirst, 1);
    room.PlayerJoined.Raise(room.Seat("Bob"));
    EXPECT_EQ(room.reports, atFirst + 1);
    room.players.clear();
    room.PlayerLeft.Raise(nullptr);
    EXPECT_EQ(room.reports, atFirst + 2);
    EXPECT_EQ(Roster(), "Row_Empty");
}

}  // namespace tovrik
