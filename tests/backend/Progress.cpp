#include <gtest/gtest.h>

#include "backend/PlayerProgress.h"
#include "backend/PlayerStats.h"
#include "engine/base/Log.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

struct Progress : CleanProcess {
    LogCapture log;
    std::vector<std::pair<int, int>> levels;
    Subscription heard;
    Progress() {
        heard = PlayerProgress::LevelChanged.On([this](int from, int to) { levels.emplace_back(from, to); });
    }
};

TEST_F(Progress, DeedsPayAtTheirTiers) {
    std::vector<int> paid;
    for (int i = 0; i < 41; ++i) {
        if (const int gain = PlayerProgress::Record(Objective::PlayGame)) paid.push_back(gain);
        if (i == 38) { EXPECT_EQ(PlayerProgress::NextTier(Objective::PlayGame), 40); }
    }
    EXPECT_EQ(paid, (std::vector<int>{100, 150, 250, 350, 500, 750}));
    EXPECT_EQ(PlayerProgress::NextTier(Objective::PlayGame), 0);
    EXPECT_EQ(PlayerProgress::NextTier(Objective::WinGame), 1);
    EXPECT_EQ(PlayerProgress::Xp(), 2100);
    EXPECT_EQ(PlayerProgress::Level(), 6);
    EXPECT_EQ(PlayerProgress::XpIntoLevel(), 100);
    EXPECT_EQ(levels.front(), std::pair(1, 2));
    EXPECT_TRUE(log.Has("[Progression] PlayGame : 1 fois, +100 XP."));
    EXPECT_TRUE(log.Has("[Progression] PlayGame : 5 fois, +250 XP. Niveau 2 !"));
    EXPECT_THROW(PlayerProgress::Record(Objective(5)), std::out_of_range);
    EXPECT_EQ(PlayerProgress::MaxReachableLevel(), 27);
    EXPECT_EQ(PlayerProgress::MaxLevelWithoutCreating(), 22);
}

TEST_F(Progress, TheAccountNeverTakesXpAway) {
    PlayerProgress::AdoptXp(399);
    EXPECT_TRUE(levels.empty());
    PlayerProgress::AdoptXp(800);
    PlayerProgress::AdoptXp(400);
    EXPECT_EQ(PlayerProgress::Xp(), 800);
    EXPECT_EQ(log.Count("niveau 1 -> 3."), 1);
    EXPECT_EQ(levels, (std::vector<std::pair<int, int>>{{1, 3}}));

    PlayerProgress::AdoptXp(2'147'483'647);
    PlayerProgress::Record(Objective::WinGame);
    EXPECT_EQ(PlayerProgress::Xp(), 2'147'483'647);
    PlayerProgress::Forget();
    EXPECT_EQ(PlayerProgress::Level(), 1);
    EXPECT_EQ(PlayerProgress::CountOf(Objective::WinGame), 0);
}

TEST_F(Progress, OnlyABetterTakeIsTheBest) {
    EXPECT_TRUE(PlayerStats::RecordTake(80));
    EXPECT_FALSE(PlayerStats::RecordTake(80));
    Workers::JoinAll();
    Restart();
    EXPECT_EQ(PlayerStats::BestTake(), 80);
}

}  // namespace
}  // namespace tovrik
