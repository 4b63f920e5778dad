// What the backend hears of a game that has ended.
#include "engine/interface/Interface.h"
#include "tests/FakeNetwork.h"
#include "tests/Texts.h"
#include "tests/backend/EconomyFixture.h"
#include "ui/progression/ResultsScreen.h"
#include "ui/progression/ThemeFeedbackPanel.h"

namespace tovrik {
namespace {

struct AfterTheGame : EconomyFixture {
    static constexpr const char* Rate = "Doriv.php?action=RateTheme";
    Interface screen;
    AfterTheGame() { ShowTextsIn("en"); }
    void Vote(const char* pack, const char* button) {
        Frame();
        Node* row = w.FindNode(std::string("Theme_") + pack);
        row->Child(button)->Find<Button>()->Clicked.Raise();
    }
};

TEST_F(AfterTheGame, VotesOnPacksAreSentHoweverTheirPanelCloses) {
    SignIn("Anna");
    ThemeFeedbackPanel::Ask({{.itemId = "7", .themeId = "a", .name = "Farm", .author = "Zoe"},
                             {.itemId = "8", .themeId = "b", .name = "Town"}});
    Vote("7", "feedback.like");
    Vote("7", "feedback.report");
    Vote("8", "feedback.like");
    Vote("8", "feedback.like");  // taken back
    ThemeFeedbackPanel::DismissIfOpen();
    Settle();
    EXPECT_EQ(Sent(Rate, "workshopItemId"), "7");
    EXPECT_EQ(Sent(Rate, "vote"), "report");

    ThemeFeedbackPanel::Ask({{.itemId = "9", .name = "Sea"}});
    Vote("9", "feedback.like");
    ThemeFeedbackPanel::Ask({{.itemId = "10", .name = "Sky"}});
    Settle();
    EXPECT_EQ(Sent(Rate, "workshopItemId"), "9") << "before others take its place";
    EXPECT_EQ(Sent(Rate, "vote"), "like");
}

TEST_F(AfterTheGame, TheHostsStakeGoesToTheWinner) {
    const BackendAccount ben = SignIn("Ben"), anna = SignIn("Anna");
    const FakeNetwork::Installed network;
    network->sessionName = network->roomCode = "ROOM";
    PrizeAccess::Apply(true);
    Transac().RefreshWallet();
    Settle();
    Transac().StakePrize("room", 100, RoomMode::Classic, {});
    Settle();
    Transac().LaunchPrize("room");
    Settle();

    GameSession& session = *GameSession::Instance();
    session.SetMode(GameMode::Multiplayer);
    for (const BackendAccount& player : {anna, ben})
        network->players.push_back(std::make_shared<TovrikPlayer>(player.id, "", player.id == anna.id, false));
    for (const TovrikPlayerRef& player : network->players) session.State().AddPlayer(player);
    const auto gone = std::make_shared<TovrikPlayer>("gone", "", false, false);  // before others began the game
    gone->isConnected = false;
    session.State().AddPlayer(gone);
    session.State().StartGame(nullptr, 1, 5);
    network->players[0]->score = 90;
    network->players[1]->score = 240;
    RoomPrizes::Apply({{"ROOM", 100}});
    AddCanvas(w.scene, "Results")->node->Add<ResultsScreen>();
    Settle();
    EXPECT_EQ(Sent("DorivTransac.php?action=AwardPrize", "winners"), ben.id);
    EXPECT_EQ(Sent("DorivSeason.php?action=ReportMatch", "placement"), "2");
    EXPECT_EQ(Sent("DorivSeason.php?action=ReportMatch", "playerCount"), "2");
    EXPECT_FALSE(TovrikTransac::CurrentPrize());
    EXPECT_EQ(RoomPrizes::For("ROOM"), 0) << "the next game there is for nothing";
    w.FindNode("Results")->Destroy();
}

}  // namespace
}  // namespace tovrik
