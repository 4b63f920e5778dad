#include "backend/PlayerCard.h"
#include "backend/PlayerWins.h"
#include "networking/online/ProvisionalId.h"
#include "tests/backend/EconomyFixture.h"

namespace tovrik {
namespace {

constexpr const char *GetCard = "DorivSeason.php?action=GetCard", *GetWins = "DorivSeason.php?action=GetWins",
                     *ShareCard = "DorivSeason.php?action=ShareCard";

struct Cards : EconomyFixture {
    std::string seen;  // names on the cards that came, "-" for none

    void Fetch(const std::string& id) {
        PlayerCard::Fetch(id, [this](const PlayerCard::Data* card) { seen += card ? card->name + " " : "- "; });
    }
    std::pair<bool, std::string> Share(const ByteList& picture) {
        std::pair<bool, std::string> verdict;
        PlayerCard::Share(picture, [&](bool isShared, const std::string& message) { verdict = {isShared, message}; });
        Settle();
        return verdict;
    }
};

TEST_F(Cards, AreKeptForAMinute) {
    const std::string ben = SignIn("Ben").id;
    Fetch("");
    Fetch(ben);
    Fetch(ben);
    EXPECT_EQ(seen, "- ");
    Settle();
    EXPECT_EQ(server.Requests(GetCard), 2);
    Fetch(ben);
    EXPECT_EQ(seen, "- Ben Ben Ben ");
    Frame(PlayerCard::FreshSeconds);
    Fetch(ben);
    Settle();
    EXPECT_EQ(server.Requests(GetCard), 3);
}

TEST_F(Cards, AnOldCardIsBetterThanNone) {
    const std::string ben = SignIn("Ben").id;
    Fetch(ben);
    Settle();
    for (const Trouble trouble : AllTroubles) {
        if (trouble == Trouble::WrongTypes) continue;  // a card without a name
        Frame(600);
        seen.clear();
        AskThrough(trouble, GetCard, [&] { Fetch(ben); });
        EXPECT_EQ(seen, "Ben ") << trouble;
    }
    Fetch("nobody");
    Settle();
    EXPECT_EQ(seen, "Ben - ");
    EXPECT_TRUE(log.Has("[Carte] Refusee par le serveur : Unknown player"));
}

TEST_F(Cards, CanBeShared) {
    const ByteList picture{0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n', 1, 2, 3};
    EXPECT_EQ(Share(picture), std::pair(false, std::string("No identity")));
    SignIn("Anna");
    EXPECT_EQ(Share({}), std::pair(false, std::string("No identity")));
    EXPECT_EQ(server.Requests(ShareCard), 0);
    ByteList sent;
    Http::SetResponder([&](const HttpRequest& request) {
        if (request.file && request.file->field == "image") sent = request.file->bytes;
        return std::nullopt;
    });
    EXPECT_TRUE(Share(picture).first);
    EXPECT_EQ(sent, picture);
    EXPECT_EQ(Share(picture), std::pair(false, std::string("Too soon")));
    EXPECT_TRUE(log.Has("[Carte] Partage refuse : Too soon"));
    for (const Trouble trouble : AllTroubles) {
        int answers = 0;
        AskThrough(trouble, ShareCard, [&] {
            PlayerCard::Share(picture, [&](bool isShared, const std::string&) {
                ++answers;
                EXPECT_FALSE(isShared) << trouble;
            });
        });
        EXPECT_EQ(answers, 1) << trouble;
    }
}

TEST_F(Cards, TellTheLastVisitInWords) {
    const struct {
        int seconds;
        std::string key;
        int amount;
    } cases[] = {{-1, "seen.unknown", 0},      {119, "seen.now", 0},           {120, "seen.minutes", 2},
                 {3599, "seen.minutes", 59},   {3600, "seen.hours", 1},        {21599, "seen.hours", 5},
                 {21600, "seen.today", 0},     {86400, "seen.yesterday", 0},   {172800, "seen.thisWeek", 0},
                 {604800, "seen.lastWeek", 0}, {1209600, "seen.thisMonth", 0}, {2591999, "seen.thisMonth", 0},
                 {2592000, "seen.longAgo", 0}};
    for (const auto& [seconds, key, amount] : cases) {
        const PlayerCard::SeenText text = PlayerCard::SeenKey(seconds);
        EXPECT_EQ(text.key, key) << seconds;
        EXPECT_EQ(text.amount, amount) << seconds;
    }
}

TEST_F(Cards, WinsAndPlacesComeByMode) {
    int changes = 0;
    const Subscription heard = PlayerWins::Changed.On([&] { ++changes; });
    PlayerWins::Request({"a,b", "", "dev-1", std::string(ProvisionalIdPrefix) + "4"}, false);
    EXPECT_EQ(Http::Running(), 0);

    server.Inject({.operation = GetWins, .times = 1, .body = R"({"success": true, "wins": [
        {"id": "a", "wins": 7, "rank": 3, "countryRank": 1, "country": "FR"}, {"wins": 5},
        {"id": "b", "wins": -2, "countryRank": 12, "country": "FR"}, {"id": "c", "countryRank": 12}]})"});
    PlayerWins::Request({"a", "dev-1", "b", "c", "d"}, true);
    PlayerWins::Request({"a", "b", "c", "d"}, true);
    Settle();
    EXPECT_EQ(server.Requests(GetWins), 1);
    EXPECT_EQ(Sent(GetWins, "ids"), "a,b,c,d");
    EXPECT_EQ(Sent(GetWins, "mode"), "versus");
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(PlayerWins::Get("a", true), 7);
    EXPECT_EQ(PlayerWins::Get("b", true), 0);
    EXPECT_TRUE(PlayerWins::Knows("d", true));
    EXPECT_FALSE(PlayerWins::Knows("a", false));
    EXPECT_EQ(PlayerWins::TryGetRank("a"), (PlayerWins::Place{3, ""}));
    EXPECT_EQ(PlayerWins::TryGetRank("b"), (PlayerWins::Place{12, "FR"}));
    EXPECT_FALSE(PlayerWins::TryGetRank("c"));
    EXPECT_FALSE(PlayerWins::TryGetRank("d"));
}

TEST_F(Cards, NobodyWaitsForWinsForEver) {
    for (const Trouble trouble : AllTroubles) {
        const std::string id = "player" + std::to_string(static_cast<int>(trouble));
        AskThrough(trouble, GetWins, [&] { PlayerWins::Request({id}, false); });
        EXPECT_TRUE(PlayerWins::Knows(id, false)) << id;
        EXPECT_EQ(PlayerWins::Get(id, false), 0) << id;
    }
}

}  // namespace
}  // namespace tovrik
