// Whole games over lines that delay, drop and reorder what is sent, in rooms whose host may vanish at any moment.
#include <functional>

#include "gameplay/MatchRoster.h"
#include "tests/gameplay/RoundFixture.h"

namespace tovrik {
namespace {

class BadLine final : public Component {
public:
    void Send(std::function<void()> message) {
        if (Chance::Value() < 0.2f) return;
        pending.emplace_back(world->realTime + Chance::Range(0.0f, 3.0f), std::move(message));
    }

private:
    void Frame() override {
        auto due = std::ranges::partition(pending, [](const auto& one) { return one.first > world->realTime; });
        const std::vector<std::pair<double, std::function<void()>>> arrived(due.begin(), due.end());
        pending.erase(due.begin(), due.end());
        for (const auto& [time, deliver] : arrived) deliver();
    }
    std::vector<std::pair<double, std::function<void()>>> pending;
};

struct BadLines : RoomFixture, testing::WithParamInterface<int> {
    BadLine* line = scene.scene->AddChild("Line")->Add<BadLine>();
    FakeMatchState next;
    IMatchState* shown = &match;  // where the present host writes
    double hostLeavesAt = 0;
    bool isHostHere = false;

    void Message(int rank, int ofRound, int score) {
        const int token = network->tokens[std::size_t(rank)];
        line->Send([this, token, ofRound, score] {
            score < 0 ? network->RecordingReceived.Raise(token, ofRound, take)
                      : network->ScoreReceived.Raise(token, ofRound, score, score);
        });
    }
    // False once the game is driven from here.
    bool HostDoes(int ofRound, RoundPhase phase, int performer, double seconds) {
        auto& state = dynamic_cast<FakeMatchState&>(*shown);
        state.round = ofRound;
        state.phase = phase;
        state.currentPlayerIndex = performer;
        Pass(seconds);
        if (scene.realTime > hostLeavesAt && shown == &match) ChangeHost();
        return !isHostHere;
    }
    void ChangeHost() {
        network->isMigrating = network->areIdentitiesPending = true;
        network->HostMigrationStarted.Raise();
        MatchStateProvider::Clear(&match);
        const auto players = std::exchange(network->players, {});
        Pass(Chance::Range(0.0f, 5.0f));
        network->isMigrating = false;
        network->isHost = next.hasAuthority = isHostHere = Chance::Value() < 0.5f;
        network->HostMigrationFinished.Raise();
        Pass(Chance::Range(0.0f, 3.0f));
        for (const auto& player : players) {
            network->players.push_back(Player(player->id, player->isLocal));
            network->PlayerJoined.Raise(network->players.back());
        }
        for (int& token : network->tokens) token += 100;
        next.phase = RoundPhase(MatchResumeHint::Phase);
        next.round = MatchResumeHint::Round;
        MatchStateProvider::Set(&next);
        shown = &next;
        Pass(Chance::Range(0.0f, 3.0f));
        network->areIdentitiesPending = false;
    }
    bool HostPlays(int ofRound) {
        if (!HostDoes(ofRound, RoundPhase::Announce, -1, 2) || !HostDoes(ofRound, RoundPhase::Reveal, -1, 3))
            return false;
        if (!HostDoes(ofRound, RoundPhase::Recording, -1, 7)) return false;
        for (const int rank : {0, 2}) Message(rank, ofRound, -1);
        for (int rank = 0; rank < 3; ++rank) {
            Message(rank, ofRound, 20 * rank + ofRound);
            if (!HostDoes(ofRound, RoundPhase::Playback, rank, Chance::Range(1.0f, 6.0f))) return false;
            if (!HostDoes(ofRound, RoundPhase::Playback, -1, 1)) return false;
        }
        return HostDoes(ofRound, RoundPhase::RoundResults, -1, 3);
    }
};

TEST_P(BadLines, EveryGameEndsOnceAndEveryTakeCountsOnce) {
    Chance::Seed(std::uint64_t(GetParam()));
    hostLeavesAt = Chance::Range(0.0f, 150.0f);
    Open({"ana", "me", "bo"}, false, 3);
    scene.scene->AddChild("Roster")->Add<MatchRoster>();
    bool isFollowing = true;
    for (int number = 0; isFollowing && number < 3; ++number) isFollowing = HostPlays(number);
    if (isFollowing) isFollowing = HostDoes(2, RoundPhase::Idle, -1, 1);
    ASSERT_TRUE(PassUntilHeard("finished", 300));
    Pass(10);
    EXPECT_EQ(Count("finished"), 1);
    EXPECT_EQ(Count("host lost") + Count("left"), 0);
    if (!isHostHere) EXPECT_TRUE(network->scores.empty());
    for (const auto& player : State().Players()) {
        int sum = 0;
        for (const auto& recording : State().Recordings())
            if (recording->playerId == player->id && recording->CountedScore() > 0) sum += recording->EffectiveScore();
        EXPECT_EQ(player->score, sum) << player->id;
    }
}
INSTANTIATE_TEST_SUITE_P(Seeds, BadLines, testing::Range(1, 21));

}  // namespace
}  // namespace tovrik
