// Rooms through bad evenings: players come, leave and lose their phones, hosts first of all, over a network that
// stalls. Each run has new ones with: --gtest_filter='OnlineEvenings*' --gtest_repeat=20 --gtest_shuffle
#include <gmock/gmock.h>

#include "tests/networking/online/OnlineTable.h"

namespace tovrik {
namespace {

struct OnlineEvenings : OnlineTable {
    std::mt19937 random;
    int Draw(int below) { return static_cast<int>(random() % static_cast<unsigned>(below)); }
    std::vector<Seated*> Present() {
        std::vector<Seated*> present;
        for (const auto& player : players)
            if (player->service && player->service->Status() != NetworkStatus::Disconnected &&
                player->service->Status() != NetworkStatus::Failed)
                present.push_back(player.get());
        return present;
    }

    template <class F> void Repeat(F spend) {
        const int firstSeed = testing::UnitTest::GetInstance()->random_seed() * 1000;
        for (int seed = firstSeed; seed < firstSeed + 25 && !HasFailure(); ++seed) {
            SCOPED_TRACE(seed);
            random.seed(static_cast<unsigned>(seed));
            network = std::make_shared<TestNetwork>(Rules());
            network->random.seed(static_cast<unsigned>(seed));
            spend();
            for (const auto& player : players)
                if (player->service) Die(*player);
            world.EndFrame();
            players.clear();
            log.Clear();
        }
    }

    void Spend() {
        network->weather = {
            .delay = 0.02 * Draw(4), .jitter = 0.01 * Draw(5), .stallChance = 0.002, .stallSeconds = 0.5};
        Seated& first = Host("p0");
        const std::string code = first->RoomCode();
        for (int i = 1; i < 5; ++i) Join(first, "p" + std::to_string(i));
        first->RequestStartGame(7);
        Pass(0.3);
        for (int event = 0; event < 6; ++event) {
            Pass(0.05 * Draw(40));
            const std::vector<Seated*> present = Present();
            if (present.size() < 2) break;
            Seated& chosen =
                *present[Draw(2) == 0 ? 0 : static_cast<std::size_t>(Draw(static_cast<int>(present.size())))];
            switch (Draw(4)) {
                case 0: Die(chosen); break;
                case 1: chosen->LeaveMatch(); break;
                case 2: PlayerProgress::LevelChanged.Raise(1, 2); break;
                default:
                    for (Seated* player : present)
                        if (player->service->Match()) player->service->Match()->SetRound(event);
            }
        }
        network->weather = {};
        Pass(25);

        const std::vector<Seated*> left = Present();
        if (left.empty()) return;
        std::vector<std::string> ids;
        for (const Seated* player : left) ids.push_back(player->self.id);
        int hosts = 0;
        for (const Seated* player : left) {
            const OnlineNetworkService& service = *player->service;
            EXPECT_EQ(player->Ids(), ids);
            EXPECT_EQ(service.RoomCode(), code);
            EXPECT_FALSE(service.IsMigrating() || service.IdentitiesPending());
            ASSERT_TRUE(service.Match());
            EXPECT_EQ(service.Match()->Round(), left[0]->service->Match()->Round());
            EXPECT_EQ(service.Match()->Seed(), 7);
            hosts += service.IsHost();
        }
        EXPECT_EQ(hosts, 1);
    }
};

// Before the game: players come and go, the host changes what the table plays, and connections break at any moment.
struct OnlineLobbies : OnlineEvenings {
    static std::vector<std::string> MissingFor(const Seated& player) {
        return player.self.level % 2 == 0 ? std::vector<std::string>{"pack"} : std::vector<std::string>();
    }
    // As the lobby does: everybody tells what they lack, and a new host what it knows.
    void SitDown(Seated& player) {
        player.self.level = Draw(10);
        const auto tell = [&player] { player->PublishContentReady(MissingFor(player)); };
        player.heard.push_back(player->PlayerJoined.On(tell));
        player.heard.push_back(player->PlayerLeft.On(tell));
        player.heard.push_back(player->SelectedThemesChanged.On(tell));
        player.heard.push_back(player->HostMigrationFinished.On([&player, tell] {
            if (player->IsHost()) player->PublishThemeSelection(std::vector(player->SelectedThemes()));
            tell();
        }));
        tell();
    }
    void HostDoes(OnlineNetworkService& room, int event) {
        switch (Draw(4)) {
            case 0: return room.PublishThemeSelection({"pack " + std::to_string(event)});
            case 1: return room.PublishTableRules({.roundCount = event});
            case 2: return room.SetTeam(Draw(4), Draw(2) == 0 ? TeamSide::Red : TeamSide::Blue);
            default: return room.KickPlayer(1 + Draw(3), false);
        }
    }
    Seated* PresentHost() {
        for (Seated* player : Present())
            if (player->service->IsHost()) return player;
        return nullptr;
    }

    void Spend() {
        Seated& first = Host("p0", RoomMode::Versus);
        const std::string code = first->RoomCode();
        SitDown(first);
        network->weather = {.delay = 0.02 * Draw(4),
                            .jitter = 0.01 * Draw(5),
                            .stallChance = 0.01,
                            .stallSeconds = 0.5,
                            .cutChance = 0.0005 * Draw(2)};
        for (int event = 0; event < 40; ++event) {
            Pass(0.05 * Draw(30));
            const std::vector<Seated*> present = Present();
            if (present.empty()) return;
            Seated& chosen = *present[static_cast<std::size_t>(Draw(static_cast<int>(present.size())))];
            const int what = Draw(11);
            if (what < 2 && present.size() > 1) {
                what == 0 ? Die(chosen) : chosen->LeaveMatch();
            } else if (what < 6) {
                if (Seated* host = PresentHost()) HostDoes(*host->service, event);
            } else {
                Seated& newcomer = Add("p" + std::to_string(players.size()));
                newcomer->JoinRoom(code);
                SitDown(newcomer);
            }
        }
        network->weather = {};
        Pass(25);

        const std::vector<Seated*> left = Present();
        if (left.empty()) return;
        ASSERT_TRUE(PresentHost());
        const OnlineNetworkService& room = *PresentHost()->service;
        for (const Seated* player : left) {
            const OnlineNetworkService& own = *player->service;
            EXPECT_EQ(player->Ids(), PresentHost()->Ids());
            EXPECT_EQ(own.SelectedThemes(), room.SelectedThemes());
            EXPECT_EQ(own.Rules(), room.Rules());
            EXPECT_EQ(own.Teams(), room.Teams());
            EXPECT_EQ(own.PlayersMissingContent(), room.PlayersMissingContent());
        }
        for (int rank = 0; rank < std::ssize(room.Players()); ++rank) {
            const std::string& id = room.Players()[static_cast<std::size_t>(rank)]->id;
            const auto player = std::ranges::find(left, id, [](const Seated* one) { return one->self.id; });
            ASSERT_NE(player, left.end()) << id;
            EXPECT_TRUE(room.HasAnnouncedContent(rank)) << id;
            EXPECT_EQ(room.MissingContentFor(rank), MissingFor(**player)) << id;
        }
    }
};

TEST_F(OnlineEvenings, EndWithOneRoomOnWhichAllAgree) {
    Repeat([this] { Spend(); });
}
TEST_F(OnlineLobbies, EndWithTablesOnWhichAllAgree) {
    Repeat([this] { Spend(); });
}

}  // namespace
}  // namespace tovrik
