#include "engine/device/AppPlatform.h"
#include "networking/WorkshopService.h"
#include "tests/backend/BackendFixture.h"
#include "themes/ThemeCategories.h"
#include "themes/ThemeStats.h"

namespace tovrik {
namespace {

constexpr const char* GetStats = "Doriv.php?action=GetThemeStats";
constexpr const char* GetCategories = "Doriv.php?action=GetThemeCategories";
constexpr const char* GetDaily = "Doriv.php?action=GetDailyThemes";
constexpr const char* GetCreators = "Doriv.php?action=GetVerifiedCreators";

struct ThemesTest : BackendFixture {
    TovrikBackend& backend = *TovrikBackend::Instance();
    void AnswerWith(const char* operation, const char* body) {
        server.ClearFaults();
        server.Inject({.operation = operation, .body = body});
    }
};

TEST_F(ThemesTest, AdminsPinAndHide) {
    std::optional<bool> verdict;
    const TovrikBackend::Verdict keep = [&](bool given) { verdict = given; };
    backend.PinTheme("7", true, keep);
    EXPECT_EQ(verdict, false) << "nobody is signed in";

    SignIn("Anna", {.adminLevel = 2});
    const struct {
        std::function<void()> ask;
        const char* line;
        const char* operation;
        FormFields fields;
    } cases[] = {
        {[&] { backend.PinTheme("7", false, keep); }, "Item 7 desepingle : ", "PinTheme", {{"pinned", "0"}}},
        {[&] { backend.HideTheme("7", true, true, keep); }, "Item 7 masque partout : ", "HideTheme", {{"hidden", "1"}}},
        {[&] { backend.HideTheme("7", false, true, keep); },
         "Item 7 masque sur mobile : ",
         "HideTheme",
         {{"hidden", "0"}, {"hiddenMobile", "1"}}},
        {[&] { backend.HideTheme("7", false, false, keep); }, "Item 7 remis en ligne : ", "HideTheme", {}},
        {[&] { backend.PinThemeInCategory(3, "7", true, keep); },
         "Item 7 epingle dans la categorie 3 : ",
         "PinThemeCategory",
         {{"categoryId", "3"}, {"workshopItemId", "7"}, {"pinned", "1"}}},
    };
    for (const auto& [ask, line, operation, fields] : cases) {
        verdict.reset();
        ask();
        Settle();
        EXPECT_TRUE(verdict.has_value());
        EXPECT_TRUE(log.Has(line)) << line;
        for (const auto& [field, value] : fields)
            EXPECT_EQ(Sent(std::string("Doriv.php?action=") + operation, field), value) << line << field;
    }
    backend.PinThemeInCategory(0, "7", true, keep);
    EXPECT_EQ(verdict, false);
    EXPECT_TRUE(log.Has("[Backend] Epinglage en categorie non transmis pour l'item '7'"));
}

TEST_F(ThemesTest, VotesNeedAnIdentity) {
    backend.RateTheme("7", "t", "Chats", "Zoé", true);
    EXPECT_TRUE(log.Has("[Backend] Avis non transmis pour 'Chats' : item '7', identite de plateforme non."));
    SignIn("Anna");
    backend.RateTheme("7", "t", "Chats", "Zoé", false);
    Settle();
    EXPECT_EQ(Sent("Doriv.php?action=RateTheme", "vote"), "report");
    EXPECT_TRUE(log.Has("[Backend] Avis 'report' sur 'Chats' transmis."));
}

TEST_F(ThemesTest, ListsAreNoneOnFailure) {
    std::optional<DailyThemePick> pick;
    std::optional<std::vector<std::string>> creators;
    const auto ask = [&] {
        backend.FetchDailyThemes([&](auto answer) { pick = std::move(answer); });
        backend.FetchVerifiedCreators([&](auto answer) { creators = std::move(answer); });
    };
    AnswerWith(GetDaily, R"({"themes":[" cats ","","  ","dogs"]})");
    server.Inject({.operation = GetCreators, .body = R"({"creators":["12"]})"});
    ask();
    Settle();
    ASSERT_TRUE(pick && creators);
    EXPECT_EQ(pick->day, "");
    EXPECT_EQ(pick->ids, (std::vector<std::string>{"cats", "dogs"}));
    EXPECT_EQ(creators, std::vector<std::string>{"12"});

    for (const Trouble trouble :
         {Trouble::TimeOut, Trouble::Refused, Trouble::HttpError, Trouble::EmptyBody, Trouble::NotJson}) {
        SCOPED_TRACE(trouble);
        server.ClearFaults();
        pick.emplace();
        creators.emplace();
        AskThrough(trouble, GetDaily, ask);
        EXPECT_FALSE(pick);
        AskThrough(trouble, GetCreators, ask);
        EXPECT_FALSE(creators);
    }
}

TEST_F(ThemesTest, CategoriesAreTidiedAndSorted) {
    AnswerWith(GetCategories, R"({"categories":[
        {"id":5,"sortOrder":2,"slug":"halloween","platform":"PC ","themes":["7"," 7 ",""," 8"],
         "names":[{"lang":"fr","name":"Un"},{"lang":"","name":"x"},{"lang":"fr","name":"Deux"}]},
        {"id":9,"sortOrder":1}, {"id":0,"sortOrder":0}, null, {"id":3,"sortOrder":1}]})");
    ThemeCategories::Refresh();
    Settle();
    ASSERT_EQ(ThemeCategories::All().size(), 3u);
    EXPECT_EQ(ThemeCategories::All()[0].id, 3);
    EXPECT_EQ(ThemeCategories::All()[1].id, 9);
    const ThemeCategory& halloween = ThemeCategories::All()[2];
    EXPECT_EQ(halloween.platform, CategoryPlatform::Pc);
    EXPECT_EQ(halloween.ids, (std::vector<std::string>{"7", "8"}));
    EXPECT_EQ(halloween.names, (std::map<std::string, std::string>{{"fr", "Deux"}}));

    // An answer that names none empties the list: that is no failure.
    AnswerWith(GetCategories, "{}");
    Frame(59);
    ThemeCategories::Refresh();
    Settle();
    EXPECT_EQ(ThemeCategories::All().size(), 3u) << "still fresh";
    Frame(1);
    ThemeCategories::Refresh();
    Settle();
    EXPECT_TRUE(ThemeCategories::All().empty());
}

TEST_F(ThemesTest, StatisticsAreKeptUntilABetterAnswer) {
    int changes = 0;
    const Subscription counting = ThemeStats::Changed.On([&] { ++changes; });
    const char* body = R"({"themes":[{"id":"7","likes":3,"reports":1,"pinned":1},{"id":"","likes":9},
                                     {"id":"8","hiddenMobile":1}]})";
    AnswerWith(GetStats, body);
    ThemeStats::Refresh();
    ThemeStats::Refresh();  // already on its way
    Settle();
    EXPECT_EQ(server.Requests(GetStats), 1);
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(ThemeStats::IsPinned("7"));
    EXPECT_TRUE(ThemeStats::IsHidden("8"));
    EXPECT_FALSE(ThemeStats::IsHiddenEverywhere("8"));

    server.ClearFaults();
    for (const Trouble trouble :
         {Trouble::TimeOut, Trouble::Refused, Trouble::HttpError, Trouble::EmptyBody, Trouble::NotJson}) {
        AskThrough(trouble, GetStats, [] { ThemeStats::Refresh(true); });
        EXPECT_EQ(ThemeStats::For("7").likes, 3) << trouble;
    }
    AnswerWith(GetStats, R"({"themes":"none"})");
    Frame(31);
    ThemeStats::Refresh();
    Settle();
    EXPECT_EQ(ThemeStats::For("7").likes, 3) << "no list is no answer";
    EXPECT_EQ(changes, 1);

    AnswerWith(GetStats, R"({"themes":[]})");
    ThemeStats::Refresh();
    Settle();
    EXPECT_EQ(ThemeStats::For("7").likes, 0);
}

TEST_F(ThemesTest, PopularPacksComeFirst) {
    AnswerWith(GetStats, R"({"themes":[{"id":"loved","likes":3,"reports":1},{"id":"pinned","pinned":1}]})");
    ThemeStats::Refresh();
    Settle();
    EXPECT_NEAR(ThemeStats::Popularity(0, "unknown"), 0.30103f, 1e-5f);
    EXPECT_NEAR(ThemeStats::Popularity(98, "loved"), 2.33333f, 1e-5f);

    std::vector<WorkshopEntry> entries{{.id = "unknown", .subscriptions = 98},
                                       {.id = "loved", .subscriptions = 98},
                                       {.id = "pinned"},
                                       {.id = "great", .subscriptions = 1'000'000}};
    ThemeStats::SortPopular(entries);
    std::string order;
    for (const WorkshopEntry& entry : entries) order += entry.id + " ";
    EXPECT_EQ(order, "pinned great loved unknown ");
}

TEST_F(ThemesTest, AnAdminsChangeShowsAtOnce) {
    const auto signature = ThemeStats::HiddenSignature();
    ThemeStats::SetPinnedLocally("7", true);
    ThemeStats::SetHiddenLocally("7", false, true);
    ThemeStats::SetHiddenLocally("", true, true);
    EXPECT_TRUE(ThemeStats::IsPinned("7"));
    EXPECT_TRUE(ThemeStats::IsHidden("7"));
    EXPECT_NE(ThemeStats::HiddenSignature(), signature);
    AppPlatform::IsMobile = false;
    EXPECT_FALSE(ThemeStats::IsHidden("7"));
}

}  // namespace
}  // namespace tovrik
