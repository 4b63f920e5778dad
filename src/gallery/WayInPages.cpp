// From the menu to a table: loading, the choice of a mode, open rooms, and the search.
#include "engine/interface/Canvas.h"
#include "gallery/FlowPages.h"
#include "gallery/LookPages.h"
#include "gallery/SampleTexts.h"
#include "localization/Localized.h"
#include "stage/ShowStage.h"
#include "ui/flow/GameModeLayout.h"
#include "ui/flow/LoadingLayout.h"
#include "ui/flow/MatchmakingLayout.h"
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
