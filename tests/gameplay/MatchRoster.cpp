#include "gameplay/MatchRoster.h"

#include <gmock/gmock.h>

#include "core/session/GameSession.h"
#include "engine/base/Log.h"
#include "tests/FakeNetwork.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

using testing::ElementsAre;

TovrikPlayerRef Player(const std::string& id) { return std::make_shared<TovrikPlayer>(id, id, id == "me", false); }

struct RosterOfAMatch : CleanProcess {
    World world;
    FakeNetwork::Installed network;
    LogCapture log;
    GameState& game = GameSession::Instance()->State();
    int changes = 0;
    Subscription heard;

    void Play(std::initializer_list<const char*> ids) {
        for (const char* id : ids) {
            network->players.push_back(Player(id));
            game.AddPlayer(network->players.back());
        }
        auto* roster = world.scene->AddChild("Roster", false)->Add<MatchRoster>();
        heard = roster->Changed.On([this] { ++changes; });
        roster->node->SetActive(true);
    }
    std::vector<std::string> Connected() const {
        std::vector<std::string> ids;
        for (const auto& player : game.Players())
            if (player->isConnected) ids.push_back(player->id);
        return ids;
    }
};

TEST_F(RosterOfAMatch, FollowsWhoComesGoesAndComesBack) {
    Play({"me", "ada"});
    EXPECT_EQ(changes, 0);
    network->players.insert(network->players.begin() + 1, Player("late"));
    network->PlayerJoined.Raise(network->players[1]);
    EXPECT_THAT(Connected(), ElementsAre("me", "late", "ada"));
    EXPECT_EQ(changes, 1);

    game.FindPlayer("ada")->score = 70;
    network->players.pop_back();
    network->PlayerLeft.Raise(game.FindPlayer("ada"));
    network->PlayerLeft.Raise(game.FindPlayer("ada"));
    EXPECT_THAT(Connected(), ElementsAre("me", "late"));
    EXPECT_EQ(changes, 2);
    EXPECT_TRUE(log.Has("[Roster] 'ada' a quitte la partie : elle continue sans lui."));

    network->players.push_back(Player("ada"));
    network->PlayerJoined.Raise(network->players.back());
    EXPECT_THAT(Connected(), ElementsAre("me", "late", "ada"));
    EXPECT_EQ(game.FindPlayer("ada")->score, 70);
    EXPECT_TRUE(log.Has("[Roster] 'ada' est de retour."));
}

// Solo games, and test games: whatever service is installed, its room is not theirs.
TEST_F(RosterOfAMatch, AnEmptyRoomTakesNobodyAway) {
    game.AddPlayer(Player("me"));
    Play({});
    network->PlayerLeft.Raise(nullptr);
    EXPECT_THAT(Connected(), ElementsAre("me"));
    EXPECT_EQ(changes, 0);
}

}  // namespace
}  // namespace tovrik
