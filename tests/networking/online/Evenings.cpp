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

TEST_F(OnlineEvenings, EndWithOneRoomOnWhichAllAgree) {
    const int firstSeed = testing::UnitTest::GetInstance()->random_seed() * 1000;
    for (int seed = firstSeed; seed < firstSeed + 25 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        random.seed(static_cast<unsigned>(seed));
        network = std::make_shared<TestNetwork>(Rules());
        network->random.seed(static_cast<unsigned>(seed));
        Spend();
        for (const auto& player : players)
            if (player->service) Die(*player);
        world.EndFrame();
        players.clear();
        log.Clear();
    }
}

}  // namespace
}  // namespace tovrik
