#include "backend/Leaderboard.h"

#include "backend/DiscordReward.h"
#include "backend/PlayerWins.h"
#include "backend/SeasonPass.h"
#include "core/Deployment.h"
#include "core/choices/CharacterPreference.h"
#include "core/switches/MetaFeatures.h"
#include "engine/base/Workers.h"
#include "engine/device/AppPlatform.h"
#include "engine/device/Keys.h"
#include "engine/web/Http.h"
#include "tests/ui/flow/FlowFixture.h"
#include "ui/game/PlayerIntroBanner.h"
#include "ui/progression/LeaderboardButton.h"
#include "ui/progression/LeaderboardPanel.h"
#include "ui/progression/PlayerCardPanel.h"
#include "ui/social/DiscordPanel.h"

namespace tovrik {
namespace {

using Scope = Leaderboard::Scope;

struct Board : FlowFixture {
    Board() { Session().ApplyPlatformIdentity("me", "Captain Moo", "FR"); }

    static Leaderboard::Page PageOf(Scope scope, int count) {
        Leaderboard::Page page{.scope = scope, .season = "Echoes", .country = "FR", .me = {"me", 3, 40}};
        for (int i = 1; i <= count; ++i)
            page.entries.push_back(
                {i, i == 3 ? "me" : "p" + std::to_string(i), "P" + std::to_string(i), "FR", 100 - i});
        return page;
    }
    void Open() {
        LeaderboardPanel::Show();
        Pass(0.3);
    }
    Node* Find(const char* name) { return LeaderboardPanel::Instance()->node->FindNode(name); }
    std::string Text(const char* name) { return Find(name)->IsActive() ? Find(name)->Find<Label>()->Text() : ""; }
    std::vector<Node*> Rows() {
        std::vector<Node*> rows;
        for (auto* row : Find("Ranking")->FindAll<LeaderboardRowUI>(In::Children)) rows.push_back(row->node);
        return rows;
    }
    static std::string Of(const Node* row, const char* part) { return row->Child<Label>(part)->Text(); }
};

TEST_F(Board, ALineTellsPlaceNameAndWins) {
    const struct {
        int rank, wins;
        const char *rankText, *winsText;
    } cases[] = {{0, 0, "—", "Not ranked yet"},
                 {1, 1, "#1", "1 win"},
                 {4, 0, "#4", "0 wins"},
                 {0, 2, "—", "2 wins"},
                 {10000, 1999, "#10000", "1.9k wins"},
                 {10001, 5, "#10000+", "5 wins"}};
    auto* row = LeaderboardRowUI::AddTo(AddCanvas(world.scene, "Canvas"), "Row");
    for (const auto& [rank, wins, rankText, winsText] : cases) {
        row->Bind({.rank = rank, .name = "<b>Moo", .country = "FR", .wins = wins}, false, {});
        EXPECT_EQ(Of(row->node, "Rank"), rankText);
        EXPECT_EQ(Of(row->node, "Wins"), winsText);
    }
    EXPECT_FALSE(row->node->Child<Label>("Who/Name")->Get().markup);
}

TEST_F(Board, OnlyTheLatestTabFillsTheList) {
    Open();
    LeaderboardPanel::Instance()->Close();
    LeaderboardPanel::Show();  // all answers but those below come with the next frame
    EXPECT_EQ(Text("Status"), Localized::Get("leaderboard.loading"));
    LeaderboardPanel::Instance()->Select(Scope::Country);
    LeaderboardPanel::Instance()->Select(Scope::World);
    Leaderboard::ForceForTesting(PageOf(Scope::Country, 2));  // comes late
    EXPECT_EQ(Rows().size(), 0U);
    Leaderboard::ForceForTesting(PageOf(Scope::World, 5));
    EXPECT_EQ(Rows().size(), 5U);
    EXPECT_EQ(Text("Status"), "");
    EXPECT_EQ(Text("Season"), "Season: Echoes");

    LeaderboardPanel::Instance()->Select(Scope::Country);
    LeaderboardPanel::Instance()->Close();
    Open();
    EXPECT_EQ(Rows().size(), 2U) << "the tab stays chosen";
}

TEST_F(Board, SaysWhyItIsEmpty) {
    Open();
    Pass(0.3);  // there is no backend
    EXPECT_EQ(Text("Status"), Localized::Get("leaderboard.unavailable"));
    for (const auto& [scope, country, key] : {std::tuple{Scope::World, "", "leaderboard.empty"},
                                              {Scope::Country, "", "leaderboard.noCountry"},
                                              {Scope::Country, "FR", "leaderboard.empty"}}) {
        Leaderboard::ForceForTesting({.scope = scope, .country = country});
        LeaderboardPanel::Instance()->Select(scope);
        EXPECT_EQ(Text("Status"), Localized::Get(key));
    }
}

TEST_F(Board, FillsWhatIsSeenOfALongList) {
    Leaderboard::ForceForTesting(PageOf(Scope::World, 1000));
    Open();
    const std::size_t made = Rows().size();
    EXPECT_LT(made, 15U);
    auto* list = Find("Ranking")->Find<ScrollView>();
    list->SetPosition(list->End());
    EXPECT_EQ(Rows().size(), made);
    std::set<std::string> ranks;
    for (const Node* row : Rows()) ranks.insert(Of(row, "Rank"));
    EXPECT_EQ(ranks.size(), made);
    EXPECT_TRUE(ranks.contains("#1000"));
}

TEST_F(Board, ALineOpensTheCardAndEscapeClosesOnlyThat) {
    Keyboard::SetPresent(true);
    Leaderboard::ForceForTesting(PageOf(Scope::World, 5));
    Open();
    for (const int place : {3, 1}) {
        Press(Rows()[static_cast<std::size_t>(place - 1)]->Find<Button>());
        ASSERT_TRUE(IsShown<PlayerCardPanel>());
        EXPECT_EQ(PlayerCardPanel::Instance()->node->FindNode("Share")->IsActive(), place == 3) << "only one's own";
        Keyboard::Press(Key::Escape);
        RunFrame(0.01);
        Keyboard::BeginFrame();
        Keyboard::Release(Key::Escape);
        EXPECT_FALSE(IsShown<PlayerCardPanel>());
        EXPECT_TRUE(IsShown<LeaderboardPanel>());
    }
    Scenes::Load(SceneNames::Lobby);
    Pass(0.1);
    EXPECT_FALSE(IsShown<LeaderboardPanel>());
}

// What the backend knows of one's skin may be a minute old.
TEST_F(Board, OnesOwnCardShowsWhoOneIsNow) {
    CharacterPreference::Choose(1);
    PlayerCardPanel::Show({.id = "me", .name = "Captain Moo", .skin = "skin_pingo"}, true);
    Workers::JoinAll();  // which read the model
    Pass(0.1);
    const Node* studio = PlayerCardPanel::Instance()->node->FindNode("[SeasonPreviewStudio]");
    ASSERT_TRUE(studio);
    EXPECT_TRUE(studio->Child("Bruno"));
}

TEST_F(Board, WhoSharesTheirCardLogsInFirst) {
    AppPlatform::IsMobile = false;
    PlayerCardPanel::Show({.id = "me", .name = "Captain Moo"}, true);
    const Button* share = PlayerCardPanel::Instance()->node->FindNode("Share")->Find<Button>();
    Press(share);
    ASSERT_TRUE(IsShown<DiscordPanel>());
    EXPECT_GT(DiscordPanel::Instance()->node->Child<Canvas>("Canvas")->Get().order, PlayerCardPanel::SortingOrder);
    DiscordPanel::Instance()->Close();
    DiscordReward::MarkLoggedIn("42", "moo");
    Press(share);
    EXPECT_FALSE(IsShown<DiscordPanel>());
    Pass(0.2);
    EXPECT_EQ(share->node->FindNode("Title")->Find<Label>()->Text(), Localized::Get("card.shareFailed"))
        << "there is no screen to take a picture of";
}

TEST_F(Board, TheMenusButtonShowsOnesPlace) {
    Deployment::SetForTests({.backendBaseUrl = "http://127.0.0.1:1"});
    Http::SetResponder([](const HttpRequest& request) {
        return HttpOutcome{.kind = HttpOutcome::Kind::Success,
                           .body = request.url.ends_with("GetWins")
                                       ? R"({"success":true,"wins":[{"id":"me","wins":3,"rank":12}]})"
                                       : R"({"success":false})"};
    });
    Canvas* canvas = AddCanvas(world.scene, "Menu");
    auto* button = Add<Button>(canvas, "Leaderboard");
    canvas->node->Add<LeaderboardButton>(button);
    EXPECT_FALSE(button->node->IsActive());
    MetaFeatures::Apply(true);
    SeasonPass::Apply({.available = true});
    Pass(0.2);
    EXPECT_TRUE(button->node->IsActive());
    EXPECT_EQ(button->node->FindNode("Rank")->Find<Label>(In::Children)->Text(), "#12");
    Press(button);
    EXPECT_TRUE(IsShown<LeaderboardPanel>());
    Http::SetResponder({});
}

}  // namespace
}  // namespace tovrik
