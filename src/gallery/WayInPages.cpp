// From the menu to a table: loading, the choice of a mode, open rooms, and the search.
#include "backend/PrizeAccess.h"
#include "backend/RokiBucks.h"
#include "core/switches/MetaFeatures.h"
#include "core/switches/ModeChoice.h"
#include "engine/interface/Canvas.h"
#include "gallery/MenuScenePage.h"
#include "gallery/Pages.h"
#include "gallery/SampleTexts.h"
#include "localization/Localized.h"
#include "stage/ShowStage.h"
#include "ui/flow/GameModePanel.h"
#include "ui/flow/MatchmakingLayout.h"
#include "ui/flow/MenuLoadingScreen.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace {

void BuildLoadingPage(Node*) {
    LoadSampleTexts();
    MenuLoadingScreen::Preview();
}

void BuildGameModePage(Node* scene) {
    LoadSampleTexts();
    BuildMenuScenePage(scene);
    MetaFeatures::Apply(true);
    ModeChoice::Apply(true);
    PrizeAccess::Apply(true);
    RokiBucks::ForceForTesting(12'480, true, true);
    GameModePanel::Show();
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

}  // namespace

std::vector<GalleryPage> WayInPages() {
    return {
        {"Loading", BuildLoadingPage},
        {"GameMode", BuildGameModePage, 1.2},
        {"Matchmaking", BuildMatchmakingPage, 1.2},
    };
}

}  // namespace tovrik
