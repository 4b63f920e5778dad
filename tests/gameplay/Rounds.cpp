// Whole games on the device that drives them.
#include "engine/device/AppPlatform.h"
#include "tests/gameplay/RoundFixture.h"

namespace tovrik {
namespace {

struct Rounds : RoundFixture {
    RoundController* Begin(int simulatedPlayers) {
        AdminAccess::Settle(AdminAccess::Full, "test");
        round = scene.scene->AddChild("Round")->Add<RoundController>(simulatedPlayers);
        Listen();
        round->BeginGame();
        return round;
    }
};

TEST_F(Rounds, AWholeGameOfFiveWithoutANetwork) {
    TableSettings::SetRoundCount(3);
    Begin(4);
    ASSERT_EQ(State().Players().size(), 5u);
    EXPECT_EQ(State().Players()[1]->id, "dev-0");
    EXPECT_EQ(State().Players()[1]->displayName, "Krank");
    EXPECT_EQ((std::vector<std::string>{"round", "phase 8"}), heard);
    ASSERT_TRUE(PassUntilHeard("finished", 600));
    EXPECT_EQ(Count("round"), 3);
    EXPECT_EQ(Count("phase 1"), 3);
    EXPECT_EQ(Count("scored dev-0"), 3);
    EXPECT_EQ(heard.back(), "finished");
    EXPECT_EQ(State().Phase(), RoundPhase::Idle);
    for (const auto& player : State().Players()) EXPECT_GT(player->score, 0) << player->id;
}

}  // namespace
}  // namespace tovrik
