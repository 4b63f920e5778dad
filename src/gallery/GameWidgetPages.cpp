// The pieces that the screen of a game consists of, in all their states.
#include "core/session/GameSession.h"
#include "engine/interface/Canvas.h"
#include "gallery/Pages.h"
#include "gallery/SampleTexts.h"
#include "localization/Localized.h"
#include "ui/game/GameLayout.h"
#include "ui/game/PlayerIntroBanner.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace {

Canvas* AddBack(Node* scene) {
    LoadSampleTexts();
    Canvas* canvas = AddCanvas(scene, "Canvas");
    Add<Image>(canvas, "Back", {.tint = Look::Daylight.far}, {.at = Fill()});
    Add<Image>(canvas, "Glow", {.picture = Pictures::Load("UI/Glow"), .tint = Look::Daylight.near},
               {.at = {.sizeDelta = {2200, 1500}}});
    return canvas;
}

// The same bar at four moments, one below the other.
void BuildBarPage(Node* scene) {
    Canvas* canvas = AddBack(scene);
    const AudioSamplesRef sound = PerformanceBar::FakeVoice(2.4f, 0);
    for (int i = 0; i < 4; ++i) {
        Rect* part = AddRect(canvas, "Moment", {.at = At(Align::Top, {1920, 250}, {0, -250.0f * float(i)})});
        PerformanceBar* bar = AddPerformanceBar(part);
        bar->SetVisible(true);
        bar->ShowReference(i == 3 ? AudioSamples::Make(std::vector<float>(3000), 16000) : sound, 1, 1);
        if (i == 1) bar->SetPlayhead(0.45f);
        if (i == 2) bar->PlayFakeTake();
        if (i == 3) bar->ShowCountdown(2);
    }
}

GameState& StartSampleGame(bool isVersus) {
    GameState& game = GameSession::Instance()->State();
    game.Reset();
    constexpr const char* names[] = {"Zoé", "foxtrot", "Captain Moo", "صوت القطة", "ねこのこえ"};
    for (int i = 0; i < (isVersus ? 4 : 5); ++i) {
        auto player = std::make_shared<TovrikPlayer>("player" + std::to_string(i), names[i], i == 0, i == 0);
        player->avatarIndex = i;
        player->score = 142 + 61 * i * i;
        game.AddPlayer(player);
    }
    game.StartGame(
        nullptr, 1, 5, nullptr,
        isVersus ? std::vector{TeamSide::Blue, TeamSide::Red, TeamSide::Blue, TeamSide::Red} : std::vector<TeamSide>{});
    for (int i = 0; const TovrikPlayerRef& player : game.Players()) player->score = 142 + 61 * i++;
    return game;
}

void BuildCardsPage(Node* scene) {
    StartSampleGame(false);
    AddHandOfCards(AddBack(scene));
}

void BuildTeamsPage(Node* scene) {
    const GameState& game = StartSampleGame(true);
    Canvas* canvas = AddBack(scene);
    AddHandOfCards(canvas);
    VersusScoreboard* board = VersusScoreboard::Create(canvas->rect);
    board->SetTarget(game.VersusTarget());
    board->SetTotals(game.TeamScore(TeamSide::Blue), game.TeamScore(TeamSide::Red));
    board->Highlight(TeamSide::Red);
}

WheelSlots SlotsOf(std::size_t count) {
    const WheelSettingsRef settings = WheelSettings::Load();
    WheelSlots slots = settings ? settings->slots : WheelSlots{};
    slots.resize(std::min(slots.size(), count));
    return slots;
}

void BuildWheelPage(Node* scene) {
    Canvas* canvas = AddBack(scene);
    WheelOfFortune* wheel = AddWheel(canvas, {.position = {-420, 0}, .sizeDelta = {760, 760}});
    wheel->Build(SlotsOf(7));
    wheel->Spin(2, 3);
    AddWheel(canvas, {.position = {330, 200}, .sizeDelta = {430, 430}})->Build(SlotsOf(1));
    AddWheel(canvas, {.position = {640, -270}, .sizeDelta = {430, 430}})->Build(SlotsOf(15));
}

void BuildWheelNewsPage(Node* scene) {
    Canvas* canvas = AddBack(scene);
    auto* lineup = MalusLineup::Create(canvas->rect, nullptr);
    lineup->Start(lineup->Play(SlotsOf(6), 4));
    auto* feed = AddRect(canvas, "Feed", {.at = {.sizeDelta = {900, 300}}})->node->Add<WheelFeed>();
    feed->node->Add<Column>(StackSettings{.spacing = 8});
    for (const char* key : {"wheel.someoneBonus", "wheel.someoneSabotaged", "wheel.someoneBonus"})
        feed->Push(Localized::Get(key));
}

void BuildIntroBannerPage(Node* scene) {
    AddBack(scene);
    PlayerIntroBanner::Show("Captain Moo", 1234, 12, "FR");
}

}  // namespace

std::vector<GalleryPage> GameWidgetPages() {
    return {
        {"GameBar", BuildBarPage, 3},
        {"GameCards", BuildCardsPage, 1.2},
        {"GameTeams", BuildTeamsPage, 1.2},
        {"GameWheel", BuildWheelPage, 4},
        {"GameWheelNews", BuildWheelNewsPage, 3},
        {"GameIntroBanner", BuildIntroBannerPage, 2.5},
    };
}

}  // namespace tovrik
