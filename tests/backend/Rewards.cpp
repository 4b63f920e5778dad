#include "backend/DiscordReward.h"
#include "backend/ReferralReward.h"
#include "engine/base/Log.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

struct RewardsTest : CleanProcess {
    LogCapture log;
    int changes = 0;
    Subscription referral = ReferralReward::Changed.On([this] { ++changes; });
    Subscription discord = DiscordReward::Changed.On([this] { ++changes; });
};

TEST_F(RewardsTest, AReferralOnceEarnedStaysEarned) {
    ReferralReward::ApplyServerState(false, "");
    EXPECT_EQ(changes, 0);
    ReferralReward::ApplyServerState(true, "ben");
    ReferralReward::ApplyServerState(false, "");
    EXPECT_TRUE(ReferralReward::Unlocked());
    EXPECT_EQ(ReferralReward::PendingFriend(), "");
    EXPECT_EQ(changes, 2);
    EXPECT_TRUE(log.Has("[Parrainage] Etat serveur : gagne=True, en attente='aucun'."));
    ReferralReward::Forget();
    EXPECT_FALSE(ReferralReward::Unlocked());
}

TEST_F(RewardsTest, TheDiscordRewardOutlivesTheLink) {
    DiscordReward::Forget();
    DiscordReward::MarkLoggedIn(" ", "anna");
    EXPECT_EQ(changes, 0);
    DiscordReward::MarkLoggedIn("d1", "anna");
    DiscordReward::MarkLoggedIn("d1", "anna");
    EXPECT_EQ(changes, 1);
    EXPECT_FALSE(DiscordReward::Unlocked());
    DiscordReward::MarkJoined();
    DiscordReward::MarkJoined();
    DiscordReward::MarkEarned();
    EXPECT_EQ(changes, 2);

    DiscordReward::Unlink();
    EXPECT_FALSE(DiscordReward::LoggedIn());
    EXPECT_EQ(DiscordReward::UserId(), "");
    EXPECT_TRUE(DiscordReward::Unlocked());
    DiscordReward::Forget();
    EXPECT_FALSE(DiscordReward::Unlocked());
}

}  // namespace
}  // namespace tovrik
