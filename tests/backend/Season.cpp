#include <gtest/gtest.h>
#include <limits>

#include "backend/SeasonPass.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

constexpr int Most = std::numeric_limits<int>::max();

TEST(SeasonCurve, GivesLevelAndPlaceInIt) {
    struct Case {
        int xp, xpPerTier, step, maxTier;
        SeasonProgress expected;
    };
    for (const Case& one : {Case{0, 250, 0, 50, {1, 0, 250}},
                            {600, 250, 0, 50, {3, 100, 250}},
                            {12'249, 250, 0, 50, {49, 249, 250}},
                            {12'250, 250, 0, 50, {50, 250, 250}},  // the last level counts as full
                            {549, 250, 50, 50, {2, 299, 300}},
                            {550, 250, 50, 50, {3, 0, 350}},
                            {-7, 0, -3, 50, {1, 0, 1}},
                            {70, 250, 0, 0, {1, 1, 1}},
                            {Most, 1, 0, Most, {Most, 1, 1}},  // a billion steps would take seconds
                            {Most, Most, Most, Most, {2, 0, Most}}}) {
        EXPECT_EQ(SeasonCurve::Progress(one.xp, one.xpPerTier, one.step, one.maxTier), one.expected)
            << one.xp << " of " << one.xpPerTier << " + " << one.step;
    }
    EXPECT_EQ(SeasonCurve::XpForLevel(3, 250, 50), 550);
    EXPECT_EQ(SeasonCurve::XpForLevel(Most, Most, Most), Most);
    EXPECT_EQ(SeasonCurve::CostOf(3, 250, 50, 50), 350);
    EXPECT_EQ(SeasonCurve::CostOf(50, 250, 50, 50), 0);
    EXPECT_EQ(SeasonCurve::CostOf(0, 250, 50, 50), 0);
}

struct Season : CleanProcess {
    SeasonPass::State answer{.available = true, .seasonId = 4, .xp = 600, .level = 3, .maxTier = 50, .xpPerTier = 250};
    int changes = 0;
    std::vector<std::pair<int, int>> levels;
    Subscription changed, gained;

    Season() {
        changed = SeasonPass::Changed.On([this] { ++changes; });
        gained = SeasonPass::LevelGained.On([this](int from, int to) { levels.emplace_back(from, to); });
        answer.rewards = {{.tier = 1, .label = "Coins"}, {}, {.tier = 2, .premium = true}, {.tier = 5}};
    }
};

TEST_F(Season, TellsOnceOfEachChange) {
    SeasonPass::Apply(answer);
    SeasonPass::Apply(answer);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(SeasonPass::Rewards().size(), 3u);  // without the empty row
    answer.rewards->front().label = "More coins";
    SeasonPass::Apply(answer);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(SeasonPass::RewardAt(1, false)->label, "More coins");

    answer.rewards.reset();
    answer.level = 80;
    SeasonPass::Apply(answer);
    EXPECT_EQ(SeasonPass::Level(), 50);
    EXPECT_EQ(SeasonPass::Rewards().size(), 3u);
    answer.level = 0;
    SeasonPass::Apply(answer);
    EXPECT_EQ(SeasonPass::Level(), 1);
    EXPECT_EQ(levels, (std::vector<std::pair<int, int>>{{1, 3}, {3, 50}}));
}

TEST_F(Season, RewardsAreClaimedOnce) {
    SeasonPass::Apply(answer);
    EXPECT_TRUE(SeasonPass::CanClaim(1, false));
    EXPECT_FALSE(SeasonPass::CanClaim(1, true));   // there is none
    EXPECT_FALSE(SeasonPass::CanClaim(2, true));   // not their track
    EXPECT_FALSE(SeasonPass::CanClaim(5, false));  // not yet
    SeasonPass::MarkClaimed(1, false);
    SeasonPass::MarkClaimed(1, false);
    EXPECT_EQ(changes, 2);
    EXPECT_FALSE(SeasonPass::CanClaim(1, false));
    answer.premium = true;
    SeasonPass::Apply(answer);
    EXPECT_TRUE(SeasonPass::CanClaim(2, true));
}

TEST_F(Season, AHandlerMayResetIt) {
    const auto reset = SeasonPass::Changed.On([] { SeasonPass::ResetState(); });
    SeasonPass::Apply(answer);
    EXPECT_TRUE(levels.empty());
    EXPECT_FALSE(SeasonPass::Available());
}

}  // namespace
}  // namespace tovrik
