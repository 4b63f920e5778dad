#include "gameplay/TableSettings.h"

#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "gameplay/TeamTable.h"
#include "tests/FakeMatchState.h"
#include "tests/Fixtures.h"

namespace tovrik {

struct TableSettingsTest : CleanProcess {};

TEST_F(TableSettingsTest, StoredRoundsReadAsTheNearestChoice) {
    for (auto [stored, read] : {std::pair{4, 3}, {6, 5}, {8, 7}, {9, 10}, {100, 10}, {0, 3}}) {
        Settings::SetInt(TableSettings::RoundsKey, stored);
        EXPECT_EQ(TableSettings::RoundCount(), read) << stored;
    }
    Settings::SetInt(TableSettings::WheelKey, 2);
    EXPECT_FALSE(TableSettings::WheelEnabled());
}

TEST_F(TableSettingsTest, AChangeIsStoredAndAnnouncedOnce) {
    EXPECT_EQ(TableSettings::Current(), TableRules{});
    TableSettings::SetRoundCount(3);
    LogCapture log;
    int changes = 0;
    const Subscription heard = TableSettings::Changed.On([&] { ++changes; });
    for (int rounds : {6, 6, 5}) TableSettings::SetRoundCount(rounds);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(log.Count("[Table] Reglage 'tovrik.table.rounds' ramene a 5 (demande : 6)."), 1);
    EXPECT_EQ(Settings::GetInt(TableSettings::RoundsKey), 5);
}

TEST_F(TableSettingsTest, ANetworkedGameHasItsHostsRounds) {
    FakeMatchState match;
    MatchStateProvider::Set(&match);
    for (auto [told, played] : {std::pair{7, 7}, {2'000'000'000, 10}}) {
        match.roundCount = told;
        EXPECT_EQ(TableSettings::EffectiveRoundCount(), played);
    }
    MatchStateProvider::Clear(&match);
    EXPECT_EQ(TableSettings::EffectiveRoundCount(), 5);
}

TEST(TableRulesOfTheHost, StepsAndMinimums) {
    EXPECT_EQ(TableSettings::Next(TableSettings::RoundChoices, 10), 3);
    EXPECT_EQ(TableSettings::Next(TableSettings::RoundChoices, 4), 3);
    EXPECT_EQ(TableSettings::Next(TableSettings::RoundChoices, 5), 7);
    for (auto [rounds, themes] : {std::pair{3, 1}, {5, 1}, {7, 2}, {10, 3}}) {
        EXPECT_EQ(TableSettings::MinThemesFor(rounds), themes);
    }
}

TEST(TeamTable, FillsTheSmallerTeamFirst) {
    std::vector<TeamSide> sides(4, TeamSide::None);
    TeamTable::Fill(sides);
    EXPECT_EQ(sides, (std::vector{TeamSide::Red, TeamSide::Blue, TeamSide::Red, TeamSide::Blue}));
    EXPECT_TRUE(TeamTable::Balanced(sides, 4));
    EXPECT_FALSE(TeamTable::Balanced({TeamSide::Blue, TeamSide::Red}, 3));
    EXPECT_FALSE(TeamTable::Balanced({}, 0));
}

}  // namespace tovrik
