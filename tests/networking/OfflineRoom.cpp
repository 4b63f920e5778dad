#include <gmock/gmock.h>

#include "core/session/GameSession.h"
#include "core/switches/AdminAccess.h"
#include "engine/base/Format.h"
#include "networking/OfflineNetworkService.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

struct OfflineRoom : CleanProcess {
    World world;
    OfflineNetworkService* room = world.scene->AddChild("Network")->Add<OfflineNetworkService>();
    std::string me = GameSession::Instance()->LocalPlayerId();
    std::vector<std::string> told;
    std::vector<Subscription> heard;

    OfflineRoom() {
        AdminAccess::Settle(AdminAccess::Full, "");
        heard.push_back(
            room->StatusChanged.On([&](NetworkStatus now) { told.push_back("status " + ToText(int(now))); }));
        heard.push_back(room->MatchFound.On([&] { told.push_back("found"); }));
        heard.push_back(room->MatchmakingTimedOut.On([&] { told.push_back("timed out"); }));
        heard.push_back(room->JoinFailed.On([&](const std::string& why) { told.push_back(why); }));
        heard.push_back(
            room->PlayerLeft.On([&](const TovrikPlayerRef& player) { told.push_back("left " + player->id); }));
    }
    void Pass(double seconds) {
        for (double passed = 0; passed < seconds - 1e-9; passed += 0.1) world.Update(0.1);
    }
    std::vector<std::string> Ids() const {
        std::vector<std::string> ids;
        for (const auto& player : room->Players()) ids.push_back(player->id);
        return ids;
    }
};

TEST_F(OfflineRoom, FillsUpOnceItIsOpen) {
    room->CreateRoom(false, RoomMode::Versus);
    EXPECT_THAT(told, ElementsAre("status 2", "found"));
    EXPECT_THAT(room->RoomCode(), SizeIs(5));
    EXPECT_TRUE(room->IsHost() && !room->IsRoomPublic());
    Pass(1.4);
    EXPECT_THAT(Ids(), ElementsAre(me));
    Pass(2);
    EXPECT_THAT(Ids(), ElementsAre(me, "dev-1", "dev-2"));
    EXPECT_EQ(room->Players()[2]->displayName, "Miaoulette");
    EXPECT_THAT(room->Teams(), ElementsAre(TeamSide::Red, TeamSide::Blue, TeamSide::Red));
    Pass(5);
    EXPECT_THAT(room->Players(), SizeIs(3));
}

TEST_F(OfflineRoom, IsLeftAtOnceAndForGood) {
    room->CreateRoom(true, RoomMode::Versus);
    Pass(2);
    room->PublishThemeSelection({"birds"});
    room->PublishContentReady({"birds"});
    room->PublishTableRules({});
    room->PublishWheelChoice(1);
    room->PublishReplayWish();
    EXPECT_THAT(room->PlayersWantingReplay(), ElementsAre(0, 1));
    int changes = 0;
    for (Event<>* event : {&room->SelectedThemesChanged, &room->ContentReadinessChanged, &room->RulesChanged,
                           &room->TeamsChanged, &room->WheelChoicesChanged, &room->ReplayWishesChanged})
        heard.push_back(event->On([&] { ++changes; }));
    told.clear();
    room->LeaveMatch();
    room->LeaveMatch();
    EXPECT_EQ(changes, 6);
    EXPECT_THAT(told, ElementsAre("left dev-1", "left " + me, "status 0"));
    EXPECT_FALSE(room->Rules());
    EXPECT_EQ(room->RoomCode(), "");
    EXPECT_EQ(room->RoomMode(), RoomMode::Classic);
    Pass(5);
    EXPECT_THAT(Ids(), IsEmpty());
}

TEST_F(OfflineRoom, IsJoinedAsAGuest) {
    room->JoinRoom("abc");
    EXPECT_THAT(told, ElementsAre("Code invalide : 6 caracteres attendus."));
    room->JoinRoom(" abcde ");
    EXPECT_EQ(room->RoomCode(), "ABCDE");
    EXPECT_THAT(Ids(), ElementsAre("dev-host", me));
    EXPECT_FALSE(room->IsHost() || room->IsRoomPublic());

    room->PublishWheelChoice(2);
    EXPECT_THAT(room->WheelChoices(), ElementsAre(INetworkService::WheelNotChosen, 2));
    room->PublishContentReady({"birds"});
    EXPECT_THAT(room->PlayersMissingContent(), ElementsAre(1));
    EXPECT_THAT(room->MissingContentFor(1), ElementsAre("birds"));
    EXPECT_THAT(room->MissingContentFor(0), IsEmpty());

    room->KickPlayer(0, false);  // guests have no such power
    room->SetRoomVisible(true);
    EXPECT_THAT(Ids(), SizeIs(2));
    EXPECT_FALSE(room->IsRoomPublic());
}

TEST_F(OfflineRoom, ARandomSearchFindsOne) {
    room->CreateRoom(true, RoomMode::Classic);
    told.clear();
    room->StartMatchmaking(60, 30);
    room->StartMatchmaking(60, 30);
    Pass(2.4);
    EXPECT_THAT(told, ElementsAre("status 1"));
    Pass(0.3);
    EXPECT_THAT(told, ElementsAre("status 1", "status 2", "found"));
    EXPECT_THAT(Ids(), ElementsAre(me, "dev-0", "dev-1"));

    room->CancelMatchmaking();
    room->simulateMatchFound = false;
    told.clear();
    room->StartMatchmaking(60, 30);
    Pass(5.1);
    EXPECT_THAT(told, ElementsAre("status 1", "status 0", "timed out"));
}

TEST_F(OfflineRoom, NobodyIsThereTwiceAfterADeparture) {
    room->CreateRoom(true, RoomMode::Versus);
    Pass(3.2);
    for (int rank : {0, 7, -1, 1}) room->KickPlayer(rank, true);  // oneself, and nobody: ignored
    EXPECT_THAT(Ids(), ElementsAre(me, "dev-2"));
    EXPECT_THAT(room->Teams(), ElementsAre(TeamSide::Red, TeamSide::Red));  // each keeps their side
    for (int i = 0; i < 5; ++i) room->AddSimulatedPlayer();
    EXPECT_THAT(Ids(), ElementsAre(me, "dev-2", "dev-3", "dev-4"));  // no more fit into a versus room
    AdminAccess::Settle(0, "");
    room->KickPlayer(3, false);
    room->AddSimulatedPlayer();
    EXPECT_THAT(Ids(), SizeIs(3));
}

TEST_F(OfflineRoom, AGameStartsFromTheLobbyOnly) {
    room->RequestStartGame(1);
    EXPECT_EQ(room->Status(), NetworkStatus::Disconnected);
    room->CreateRoom(true, RoomMode::Classic);
    room->ReopenRoom();
    room->RequestStartGame(1);
    EXPECT_EQ(room->Status(), NetworkStatus::InGame);
    room->ReopenRoom();
    EXPECT_EQ(room->Status(), NetworkStatus::InLobby);
}

}  // namespace
}  // namespace tovrik
