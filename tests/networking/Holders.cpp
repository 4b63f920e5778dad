/*
 * Tests the small parts around the network services: what holders answer while nothing is
 * installed, who follows a match, and the rules for badges, pages and the order of friends. They
 * run without a network, on a fake match state and a clock set by the test.
 */
#include <gtest/gtest.h>

#include "engine/base/DateTime.h"
#include "engine/base/Log.h"
#include "networking/AuthTicketService.h"
#include "networking/FriendService.h"
#include "networking/NetworkService.h"
#include "networking/WorkshopService.h"
#include "tests/FakeMatchState.h"

namespace tovrik {

TEST(ServiceHolders, EmptyOnesAnswerUnavailable) {
    LogCapture log;
    EXPECT_FALSE(NetworkServices::Current());
    EXPECT_TRUE(log.Has(LogLevel::Error, "Aucune implementation reseau installee"));
    EXPECT_TRUE(FriendServices::ListFriends().empty());
    EXPECT_FALSE(FriendServices::OpenAddFriend("1"));
    // Starts with a text of its own, so the empty one below proves that the callback was called
    // even without a service.
    std::string ticket = "unasked";
    AuthTicketServices::RequestTicket("x", [&](const std::string& given) { ticket = given; });
    EXPECT_EQ(ticket, "");
}

TEST(MatchStateProvider, GuestsFollowALiveState) {
    FakeMatchState match, other;
    // A state that isn't ready counts as absent. Once ready, it makes a follower of whoever lacks
    // the authority.
    match.isReady = false;
    MatchStateProvider::Set(&match);
    EXPECT_FALSE(MatchStateProvider::Current());
    EXPECT_FALSE(MatchStateProvider::IsFollower());
    match.isReady = true;
    EXPECT_TRUE(MatchStateProvider::IsFollower());
    match.hasAuthority = true;
    EXPECT_FALSE(MatchStateProvider::IsFollower());

    int releases = 0;
    const Subscription heard = MatchStateProvider::Released.On([&] { ++releases; });
    // Clearing a state that isn't the current one changes nothing and raises no event, so a late
    // owner can't remove its successor. Hence one release, not two.
    MatchStateProvider::Clear(&other);
    EXPECT_EQ(MatchStateProvider::Current(), &match);
    MatchStateProvider::Clear(&match);
    EXPECT_FALSE(MatchStateProvider::Current());
    EXPECT_EQ(releases, 1);
}

TEST(WorkshopFreshness, EndsAfterSevenDays) {
    constexpr std::int64_t now = 1'700'000'000;
    constexpr std::uint32_t week = 604'800;
    Clock::SetForTests(DateTime::FromUnixSeconds(now));
    const auto badge = [](std::uint32_t published, std::uint32_t updated) {
        return WorkshopFreshness::For({.publishedAt = published, .updatedAt = updated});
    };
    // The limit belongs to the week: at exactly 604,800 seconds the badge is still there, one
    // second later it is gone.
    EXPECT_EQ(badge(now - week, 0), WorkshopBadge::New);
    EXPECT_EQ(badge(now - week - 1, 0), WorkshopBadge::None);
    EXPECT_EQ(badge(0, now - 5), WorkshopBadge::Updated);
    Clock::UseMachine();
}

TEST(WorkshopPage, CountsPages) {
    // A page holds 50, so 51 need a second one. An empty list still has one page.
    for (auto [total, pages] : {std::pair{0, 1}, {50, 1}, {51, 2}, {100, 2}, {101, 3}}) {
        EXPECT_EQ(WorkshopPage::CountFor(total), pages);
    }
}

TEST(FriendPresenceOrder, WhoCanBeJoinedComesFirst) {
    const FriendPresence joinable{"1", "Zoe", FriendState::Offline, "ABC"},
        waiting{"2", "Ada", FriendState::InLobby, ""};
    // A code to join by outweighs the state: Zoe comes first although she is offline. Otherwise
    // equal friends go by name regardless of case, or "Bob" would precede "ada".
    EXPECT_TRUE(FriendPresenceOrder{}(joinable, waiting));
    EXPECT_TRUE(FriendPresenceOrder{}({"1", "ada", FriendState::Online, ""}, {"2", "Bob", FriendState::Online, ""}));
}

}  // namespace tovrik
