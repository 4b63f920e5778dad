#include "backend/RecentMates.h"

#include "tests/backend/BackendFixture.h"

namespace tovrik {
namespace {

constexpr const char* GetRecentPlayers = "Doriv.php?action=GetRecentPlayers";

struct Mates : BackendFixture {
    int changes = 0;
    Subscription heard;
    Mates() {
        heard = RecentMates::Changed.On([this] { ++changes; });
    }
    void Refresh() {
        RecentMates::Refresh();
        Settle();
    }
};

TEST_F(Mates, AreThoseThePlayerCanMeetAgain) {
    const std::string me = SignIn("Anna").id;
    server.Inject(
        {.operation = GetRecentPlayers,
         .body = R"({"available": true, "players": [{"id": ")" + me + R"(", "name": "Anna"}, {"name": "No id"},
                       {"id": "x", "name": " "}, {"id": "b", "name": " Ben ", "secondsAgo": 5000000000, "games": 3}]})"});
    Refresh();
    ASSERT_EQ(RecentMates::All().size(), 1u);
    const RecentMates::Mate& ben = RecentMates::All()[0];
    EXPECT_EQ(ben.name, "Ben");
    EXPECT_EQ(ben.games, 3);
    Frame(90);
    EXPECT_NEAR(double(ben.SecondsAgo() - 5'000'000'000), 92, 2);  // other answers may have taken their time
}

TEST_F(Mates, AreAskedForOnceAMinuteAndForEachPlayer) {
    Refresh();
    EXPECT_EQ(server.Requests(GetRecentPlayers), 0);  // nobody is signed in
    SignIn("Anna");
    RecentMates::Refresh(true);
    Refresh();
    Refresh();
    EXPECT_EQ(server.Requests(GetRecentPlayers), 1);
    RecentMates::Invalidate();
    Refresh();
    EXPECT_EQ(server.Requests(GetRecentPlayers), 2);
    SignIn("Ben");
    RecentMates::Refresh();
    EXPECT_FALSE(RecentMates::Resolved());
    Settle();
    EXPECT_TRUE(RecentMates::Available());
    EXPECT_EQ(changes, 3);
}

TEST_F(Mates, AFailureKeepsTheList) {
    SignIn("Anna");
    server.Inject({.operation = GetRecentPlayers,
                   .times = 1,
                   .body = R"({"available": true, "players": [{"id": "b", "name": "Ben"}]})"});
    Refresh();
    for (const Trouble trouble : AllTroubles) {
        if (trouble == Trouble::AccountChanged) continue;
        const int before = changes;
        AskThrough(trouble, GetRecentPlayers, [] { RecentMates::Refresh(true); });
        EXPECT_EQ(changes, before + 1) << trouble;
        EXPECT_EQ(RecentMates::All().size(), 1u) << trouble;
    }
}

TEST_F(Mates, OfAnEarlierPlayerAreNotTheNextOnes) {
    SignIn("Anna");
    server.Inject({.operation = GetRecentPlayers,
                   .times = 1,
                   .body = R"({"available": true, "players": [{"id": "c", "name": "Cleo"}]})"});
    RecentMates::Refresh();
    const std::string ben = SignIn("Ben").id;
    Refresh();
    EXPECT_EQ(Sent(GetRecentPlayers, "steamId"), ben);
    EXPECT_TRUE(RecentMates::Resolved());
    EXPECT_TRUE(RecentMates::All().empty());
}

}  // namespace
}  // namespace tovrik
