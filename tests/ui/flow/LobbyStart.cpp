// What a table waits for, and the seed of its game.
#include "ui/flow/LobbyStart.h"

#include <limits>

#include "engine/base/Resources.h"
#include "tests/Fixtures.h"
#include "tests/Root.h"
#include "tests/Texts.h"

namespace tovrik {

struct LobbyStart : CleanProcess {
    LobbyStart() {
        Resources::SetFolders({RepositoryRoot() / "assets"});
        ShowTextsIn("en");
    }
    ~LobbyStart() override {
        Localized::ResetState();
        Resources::SetFolders({});
    }
};

TEST_F(LobbyStart, TheFirstThingThatIsMissingIsTold) {
    const auto text = [](const char* key, auto... values) { return Localized::Format(key, values...); };
    const struct {
        const char* what;
        LobbyTable table;
        std::string hint;
        bool canStart = false;
    } cases[] = {
        {"alone, nothing chosen", {.players = 1}, text("lobby.readyWhenYouAre", 1, 5), true},
        {"one pack for five rounds", {.players = 2, .chosenThemes = 1}, text("lobby.readyWhenYouAre", 2, 5), true},
        {"too few packs", {.players = 2, .chosenThemes = 2, .plannedRounds = 10}, text("lobby.needThemes", 3, 10)},
        {"packs are missing here, and there",
         {.players = 2, .othersWaiting = 1, .lacksContent = true},
         text("lobby.missingContent")},
        {"nobody can fetch them",
         {.players = 2, .isHost = false, .lacksContent = true, .unreachable = "Farm"},
         text("lobby.youAreMissing", "Farm")},
        {"one isn't ready", {.players = 2, .othersWaiting = 1, .isHost = false}, text("lobby.oneWaiting")},
        {"two aren't", {.players = 3, .othersWaiting = 2}, text("lobby.manyWaiting", 2)},
        {"a guest", {.players = 2, .isHost = false}, text("lobby.waitingHost")},
        {"alone in a versus room", {.players = 1, .minPlayers = 2, .teamsReady = false}, text("lobby.needPlayers", 2)},
        {"three in a versus room", {.players = 3, .minPlayers = 2, .teamsReady = false}, text("lobby.needTeams")},
        {"the host is gone", {.players = 3, .isMigrating = true}, text("game.hostMigrating")},
    };
    for (const auto& [what, table, hint, canStart] : cases) {
        EXPECT_EQ(table.Hint(), hint) << what;
        EXPECT_EQ(table.CanStart(), canStart) << what;
    }
}

TEST_F(LobbyStart, TheSeedIsMadeOfPlayersAndTimeAndNeverOverflows) {
    constexpr std::int32_t least = std::numeric_limits<std::int32_t>::min();
    EXPECT_EQ(GameSeed(3, 12.3456), 12349);
    EXPECT_EQ(GameSeed(1, 1e7), least + 1) << "the largest number, and two more";
    EXPECT_EQ(GameSeed(2, 1e36), least + 3);
}

}  // namespace tovrik
