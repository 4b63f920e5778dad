// Takes on their way to a turn, without a game that plays them.
#include "gameplay/RemoteTakes.h"

#include "tests/gameplay/RoundFixture.h"

namespace tovrik {
namespace {

struct TakesOnTheirWay : RoomFixture {
    PlayerDirectory players;
    RemoteTakes takes{players};
    PlayerRecording recording{"ana", "cow", 0};

    TakesOnTheirWay() {
        players.network = network.service.get();
        State().AddPlayer(Player("me", true));
        State().StartGame(pack, Seed, 3);
    }
};

TEST_F(TakesOnTheirWay, SendersMayBecomeKnownLaterButNotHoldAnyAmount) {
    for (int token = 0; token < 100; ++token) takes.Receive(token, 0, take);
    EXPECT_TRUE(takes.Claim(31, recording));
    EXPECT_EQ(recording.audioData, take);
    recording.audioData.clear();
    EXPECT_FALSE(takes.Claim(31, recording)) << "claimed once";
    EXPECT_FALSE(takes.Claim(32, recording)) << "one too many";
    takes.ForgetBefore(1);
    EXPECT_FALSE(takes.Claim(30, recording));
}

TEST_F(TakesOnTheirWay, OneThatIsBeingTransferredIsWorthWaitingForButNotForever) {
    const double start = scene.realTime;
    Pass(5);
    EXPECT_TRUE(takes.IsWorthWaiting(start, 6));
    takes.NoteProgress();
    Pass(5);
    EXPECT_TRUE(takes.IsWorthWaiting(start, 6));
    Pass(2);
    EXPECT_FALSE(takes.IsWorthWaiting(start, 6));
    takes.NoteProgress();
    EXPECT_TRUE(takes.IsWorthWaiting(start, 6));
    Pass(5);
    takes.NoteProgress();
    Pass(2);
    EXPECT_FALSE(takes.IsWorthWaiting(start, 6));
}

}  // namespace
}  // namespace tovrik
