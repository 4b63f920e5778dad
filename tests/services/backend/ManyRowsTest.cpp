// One call at a time works on the data: whatever outsiders have filled it with, none may go through all of that.
#include <random>
#include <sqlite3.h>

#include "services/backend/Operation.h"
#include "services/backend/PackArchive.h"
#include "services/backend/Players.h"
#include "tests/Root.h"
#include "tests/services/backend/BackendTest.h"

namespace tovrik {
namespace {

std::atomic<int> thousandSteps;  // that SQLite has made, on all connections

int CountSteps(sqlite3* connection, char**, const sqlite3_api_routines*) {
    const auto count = [](void*) { return ++thousandSteps, 0; };
    sqlite3_progress_handler(connection, 1000, count, nullptr);
    return SQLITE_OK;
}

class BackendWithManyRows : public testing::Test {
protected:
    using Record = nlohmann::json;

    BackendWithManyRows() {
        std::filesystem::remove_all(folder);
        sqlite3_auto_extension(reinterpret_cast<void (*)()>(CountSteps));
        backend = std::make_unique<BackendServer>(
            BackendServer::Options{.dataFolder = folder, .clock = [] { return 1'780'000'000; }});
    }
    ~BackendWithManyRows() override {
        backend.reset();
        data.reset();
        sqlite3_reset_auto_extension();
        std::filesystem::remove_all(folder);
    }

    // Ten thousand players with one device, and Eve, who has met them all and done everything as often.
    void SetUp() override {
        ASSERT_TRUE(backend->Start());
        anna = backend->AddAccount({.handle = "Anna"});
        eve = backend->AddAccount({.handle = "Eve"});
        Ask("DorivAccount.php?action=BindDevice", {{"accountId", eve.id}, {"token", eve.token}, {"deviceKey", "key"}});
        data = std::make_unique<standin::Database>((folder / "backend.db").string());
        data->RunScript(R"sql(
            PRAGMA synchronous = OFF;
            BEGIN;
            CREATE TEMP TABLE eve AS SELECT player AS id, device_hash FROM accounts WHERE device_hash <> '';
            CREATE TEMP TABLE many AS WITH RECURSIVE number (n) AS
                (SELECT 10001 UNION ALL SELECT n + 1 FROM number WHERE n < 20000) SELECT n, 'p' || n AS id FROM number;
            INSERT INTO players (id, handle, handle_key, created_at, seen_at, invite_code, discord_id)
                SELECT id, id, id, 0, 0, n, '9' || n FROM many;
            INSERT INTO accounts (id, player, platform, device_hash)
                SELECT many.id, many.id, '', device_hash FROM many, eve;
            INSERT INTO link_codes (player, code, expires_at) SELECT id, n, 1790000000 FROM many;
            INSERT INTO discord_requests SELECT n, id, 1790000000 FROM many;
            INSERT INTO theme_votes SELECT '3100000001', id, 'like' FROM many;
            INSERT INTO theme_votes SELECT 5000000000 + n, eve.id, 'like' FROM many, eve;
            INSERT INTO prizes SELECT n, id, 'ROOM', 'classic', 1, 'staked', 1780000000, 0, '' FROM many;
            INSERT INTO prizes SELECT -n, eve.id, 'ROOM', 'classic', 1, 'refunded', 1780000000, 0, '' FROM many, eve;
            INSERT INTO prize_wins SELECT eve.id, n, 1 FROM many, eve;
            INSERT INTO ledger SELECT eve.id, 'prize', n, 1, 0 FROM many, eve;
            INSERT INTO matches SELECT eve.id, n FROM many, eve;
            INSERT INTO companions SELECT eve.id, many.id, n, 1 FROM many, eve;
            INSERT INTO companions SELECT many.id, eve.id, n, 1 FROM many, eve;
            INSERT INTO reports SELECT eve.id, many.id, '', '', '', 0 FROM many, eve;
            COMMIT;)sql");
    }

    // They count the steps of the call.
    Record Ask(const std::string& operation, const httplib::Params& form) {
        thousandSteps = 0;
        const httplib::Result answer = httplib::Client(backend->Url()).Post("/API/TovrikRazov/API/" + operation, form);
        steps = thousandSteps;
        return answer ? Record::parse(answer->body, nullptr, false) : Record();
    }
    Record AskAs(const BackendAccount& account, const std::string& operation, httplib::Params form = {}) {
        form.insert({{"steamId", account.id}, {"accountToken", account.token}});
        return Ask(operation, form);
    }
    std::string Get(const std::string& address) {
        thousandSteps = 0;
        const httplib::Result answer = httplib::Client(backend->Url()).Get(address);
        steps = thousandSteps;
        return answer ? answer->body : std::string();
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("backend-rows-" + std::to_string(::getpid()));
    std::unique_ptr<BackendServer> backend;
    std::unique_ptr<standin::Database> data;
    BackendAccount anna, eve;
    int steps = 0;  // thousands
};

TEST_F(BackendWithManyRows, ACallLooksAtFewOfThem) {
    constexpr int Few = 25;
    // What is counted once.
    EXPECT_EQ(AskAs(eve, "DorivTransac.php?action=GetWallet")["balance"], 10'600);
    AskAs(eve, "Doriv.php?action=RateTheme", {{"workshopItemId", "3100000001"}, {"vote", "like"}});

    const struct {
        const char* operation;
        httplib::Params form;
    } cases[] = {{"DorivTransac.php?action=GetWallet", {}},
                 {"DorivTransac.php?action=StakePrize", {{"roomCode", "ROOM"}, {"amount", "1"}}},
                 {"DorivTransac.php?action=GetPrizeWins", {}},
                 {"DorivTransac.php?action=GetRoomPrizes", {{"roomCode", "ROOM"}}},
                 {"Doriv.php?action=GetRecentPlayers", {}},
                 {"DorivAccount.php?action=ClaimAccount", {{"deviceKey", "key"}}},
                 {"DorivLink.php?action=CreateLinkCode", {}},
                 {"DorivDiscordOAuth.php?action=Start", {}}};
    for (const auto& [operation, form] : cases) {
        EXPECT_EQ(AskAs(eve, operation, form).value("success", true), true) << operation;
        EXPECT_LE(steps, Few) << operation;
    }

    const Record stats = Record::parse(Get("/API/TovrikRazov/API/Doriv.php?action=GetThemeStats"));
    EXPECT_GT(stats["themes"][0]["likes"], 10'000);
    EXPECT_LE(steps, Few) << "votes";
    data->RunScript(
        "INSERT INTO themes (id, name, author, author_player, updated_at) SELECT 5000000000 + n, '', '', '', 0 FROM "
        "many");
    Get("/API/TovrikRazov/API/DorivThemes.php?action=GetCatalog");
    EXPECT_LE(steps, Few) << "packs that nobody can download";
    data->RunScript("UPDATE themes SET sound_count = 1");
    for (int i = 0; i < 2; ++i) Get("/API/TovrikRazov/API/Doriv.php?action=GetDailyThemes");
    EXPECT_LE(steps, Few) << "the day's packs";

    const std::string page = Get("/discord/join");
    const httplib::Params join{{"key", page.substr(page.find("value=\"") + 7, 32)}};
    for (int i = 0; i < 12; ++i) {
        thousandSteps = 0;
        httplib::Client(backend->Url()).Post("/discord/join", join);
    }
    EXPECT_LE(thousandSteps, Few) << "those who have joined before";
    EXPECT_FALSE(data->First("SELECT 1 FROM players WHERE discord_id <> '' AND is_discord_member = 0"));
}

TEST_F(BackendWithManyRows, WhoeverLeavesThemBehindIsGoneAtOnce) {
    data->RunScript(  // a thousand of each kind show the same, and go sooner
        "DELETE FROM theme_votes WHERE rowid % 10; DELETE FROM companions WHERE rowid % 10;"
        "DELETE FROM matches WHERE rowid % 10; DELETE FROM prizes WHERE rowid % 10;"
        "DELETE FROM prize_wins WHERE rowid % 10; DELETE FROM ledger WHERE rowid % 10;"
        "DELETE FROM reports WHERE rowid % 10;");
    const httplib::Params own = {{"accountId", eve.id}, {"token", eve.token}};
    EXPECT_EQ(Ask("DorivAccount.php?action=DeleteAccount", own)["success"], true);
    EXPECT_LE(steps, 150);
    EXPECT_EQ(Ask("DorivAccount.php?action=DeleteAccount", own)["error"], "not_found");
    EXPECT_EQ(Ask("DorivAccount.php?action=CheckHandle", {{"handle", "Eve"}})["available"], true);

    const auto isThere = [&] { return data->First("SELECT 1 FROM players WHERE id = ?", eve.id).has_value(); };
    EXPECT_TRUE(isThere());
    for (int call = 0; call < 80; ++call) {
        Ask("Doriv.php?exist", {});
        ASSERT_LE(steps, 15);
    }
    EXPECT_FALSE(isThere()) << "by and by, everything has gone";
}

TEST_F(BackendWithManyRows, TheirOwnerLinksAnotherDevice) {
    const std::string code = AskAs(anna, "DorivLink.php?action=CreateLinkCode")["code"];
    AskAs(eve, "DorivLink.php?action=RequestLink", {{"code", code}});
    EXPECT_EQ(AskAs(anna, "DorivLink.php?action=AnswerLink", {{"accept", "1"}})["moved"], 10'600);
    EXPECT_LE(steps, 1000);
    EXPECT_EQ(AskAs(eve, "DorivTransac.php?action=GetWallet")["balance"], 11'200);
    EXPECT_EQ(AskAs(eve, "Doriv.php?action=GetRecentPlayers")["players"][0]["id"], "p20000");
}

// Others have their turn after each part of it, and hear of the pack once all of it is there.
TEST(BackendUpload, ALargePackIsKeptInTurns) {
    using namespace standin;
    Store store(
        ":memory:", Content::Load(RepositoryRoot() / "services/backend/data"), [] { return 1'780'000'000; },
        [] { return UINTMAX_MAX; });
    const auto call = [&](std::string_view name, const BackendRequest& request, const std::function<void()>& pause) {
        return standin::Run(*std::ranges::find(Operations(), name, &Operation::name), store, request, pause).body;
    };
    const BackendAccount anna = CreatePlayer(store, "Anna", "test");
    BackendRequest upload{.fields = {{"steamId", anna.id}, {"accountToken", anna.token}, {"workshopId", "42"}},
                          .files = {}};
    std::mt19937 noise;
    for (const char* name : {"First", "Second"}) {
        std::string sound(3 << 20, '\0');
        for (char& byte : sound) byte = static_cast<char>(noise());  // hard to compress
        const std::string archive = WriteArchive(
            {{"theme.json", R"({"sounds": [{}], "name": ")" + std::string(name) + "\"}"}, {"a.wav", sound}});
        upload.files["pack"] = {.name = "42.zip", .bytes = archive, .pack = ReadPackArchive(archive)};
        int turns = 0;
        const auto isListed = [&] {
            return call("DorivThemes.php?action=GetCatalog", {}, [] {}).find(name) != std::string::npos;
        };
        call("DorivThemes.php?action=UploadPack", upload, [&] {
            ++turns;
            EXPECT_FALSE(isListed());
        });
        EXPECT_GT(turns, 1);
        EXPECT_TRUE(isListed());
        EXPECT_EQ(store.UploadOf("42")->size, archive.size());
        EXPECT_FALSE(
            store.database.First("SELECT 1 FROM upload_parts WHERE upload NOT IN (SELECT upload FROM themes)"));
    }
    // As the README does.
    const auto takeAway = [&] { store.database.RunScript("DELETE FROM themes WHERE id = '42'"); };
    takeAway();
    EXPECT_FALSE(store.database.First("SELECT 1 FROM upload_parts"));
    call("DorivThemes.php?action=UploadPack", upload, takeAway);
    EXPECT_FALSE(store.database.First("SELECT 1 FROM upload_parts")) << "taken away while it came";
}

}  // namespace
}  // namespace tovrik
