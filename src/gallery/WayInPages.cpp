// From the menu to a table: loading, the choice of a mode, open rooms, and the search.
#include "engine/base/Format.h"
#include "engine/interface/Canvas.h"
#include "gallery/FlowPages.h"
#include "gallery/LookPages.h"
#include "gallery/SampleTexts.h"
#include "localization/Localized.h"
#include "stage/ShowStage.h"
#include "ui/flow/GameModeLayout.h"
#include "ui/flow/LoadingLayout.h"
#include "ui/flow/MatchmakingLayout.h"
#include "ui/flow/RoomBrowserLayout.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

void BuildLoadingPage(Node* scene) {
    LoadSampleTexts();
    const LoadingOverlay overlay = AddLoadingOverlay(AddCanvas(scene, "Loading"));
    overlay.status->SetText(Localized::Get("loading.profile"));
    overlay.version->SetText("v0.1");
    overlay.percent->SetText("64%");
    overlay.fill->rect->Edit()->at.anchorMax.x = 0.64f;
}

void BuildGameModePage(Node* scene) {
    LoadSampleTexts();
    BuildMenuScenePage(scene);
    const GameModeLook panel = AddGameModePanel(AddCanvas(scene, "Panel", {.order = 10}));
    panel.classic.size->SetText(Localized::Format("mode.upTo", 5));
    panel.versus.size->SetText(Localized::Format("mode.upTo", 4));
    panel.balance->SetText(Localized::Format("prize.subtitle", "12,480"));
    panel.amount->SetText("1500");
    Kit::Appear(panel.window);
}

void BuildRoomBrowserPage(Node* scene) {
    LoadSampleTexts();
    BuildMenuScenePage(scene);
    const RoomBrowser browser = AddRoomBrowser(AddCanvas(scene, "Panel", {.order = 10}));
    const std::pair<const char*, int> regions[] = {
        {"", 31},           {"region.eu", 12}, {"region.us", 7},   {"region.usw", -1}, {"region.ussc", -1},
        {"region.cae", -1}, {"region.sa", 4},  {"region.asia", 3}, {"region.jp", 5},   {"region.kr", -1},
        {"region.hk", -1},  {"region.in", -1}, {"region.au", 0},   {"region.za", -1},  {"region.tr", -1},
        {"region.uae", -1}};
    for (const auto& [key, rooms] : regions)
        AddRegionTab(browser.regions, {.name = *key ? Localized::Get(key) : "Auto",
                                       .rooms = rooms,
                                       .isSelected = std::string_view(key) == "region.eu"});
    const RoomRowLook rooms[] = {
        {.host = "Zoé",
         .description = "“Only animal noises!”",
         .country = "FR",
         .players = "3/5",
         .prize = 1500,
         .isFriend = true},
        {.host = "ペンギン", .description = "“だれでもどうぞ！”", .country = "JP", .players = "2/4", .isVersus = true},
        {.host = "dino_dan", .country = "BR", .players = "1/5"},
        {.host = "محمد", .description = "“أهلًا بالجميع”", .country = "EG", .players = "4/5", .prize = 250},
        {.host = "R2-Tuba", .country = "DE", .players = "2/5", .state = RoomState::OtherPlatform},
        {.host = "Señor Mago",
         .description = "“Beginners welcome”",
         .country = "ES",
         .players = "5/5",
         .state = RoomState::InProgress}};
    for (const RoomRowLook& room : rooms) AddRoomRow(browser.list->content, room);
    browser.count->SetText(Localized::Format("browser.count", 12));
    Kit::Appear(browser.window);
}

void BuildCountriesPage(Node* scene) {
    LoadSampleTexts();
    BuildMenuScenePage(scene);
    const CountryPanel panel = AddCountryPanel(AddCanvas(scene, "Panel", {.order = 10}));
    panel.intro->SetText(Localized::Get("countries.introSet"));
    for (const char* country :
         {"AE", "AR", "AU", "BR", "CA", "CN", "CZ", "DE", "ES", "FR", "GB", "GR", "ID", "IN", "IT", "JP",
          "KR", "MX", "NL", "PL", "PT", "RO", "RU", "SA", "SE", "TH", "TR", "TW", "UA", "US", "VN"}) {
        const std::string_view chosen = "FRJPBR";
        const std::size_t at = chosen.find(country);
        AddCountry(panel.countries, {.country = country, .rank = at % 2 == 0 ? int(at / 2) + 1 : 0});
    }
    Kit::Appear(panel.window);
}

// Whoever is looked for stands behind the loudspeakers.
void BuildMatchmakingPage(Node* scene) {
    LoadSampleTexts();
    BuildShow(scene, {.near = Look::Lagoon.near,
                      .far = Look::Lagoon.far,
                      .loudness = 1,
                      .eye = {0.5f, 1.85f, -8.6f},
                      .eyeTo = {0.5f, 1.02f, 0},
                      .notesFrom = Vec3{0.5f, 1.0f, -0.8f},
                      .cast = {{"Bruno", {0, 0, -0.6f}, Mood::Singing, "Yell"},
                               {"Momo", {-2.75f, 0, 4.0f}, Mood::VeryHappy},
                               {"Rexi", {2.9f, 0, 4.0f}, Mood::VeryHappy, "Wave"}}});
    Kit::Appear(
        AddSearch(AddCanvas(scene, "Search"), Localized::Get("match.searchingPlayers"), "1:42").status->rect->Parent());
}

}  // namespace tovrik
