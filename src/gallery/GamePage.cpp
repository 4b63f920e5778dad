// A whole game, as it is played.
#include <algorithm>

#include "app/SceneLayouts.h"
#include "core/choices/SkinCatalog.h"
#include "core/scenes/SceneNames.h"
#include "core/session/GameSession.h"
#include "engine/base/Format.h"
#include "engine/base/Numbers.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/World.h"
#include "gallery/Pages.h"
#include "gallery/SampleGame.h"
#include "gameplay/DevPlayerNames.h"
#include "gameplay/RoundController.h"
#include "gameplay/TableSettings.h"

namespace tovrik {

namespace {

int SimulatedPlayers(int most) {
    return std::clamp(ParseInt32(GalleryArguments.empty() ? "" : GalleryArguments[0]).value_or(0), 0, most);
}

void Play(int simulatedPlayers) {
    RegisterScenes();
    Scenes::Register(SceneNames::Game, [=](Node* scene) { BuildGame(scene, simulatedPlayers); });
    Scenes::LoadNow(SceneNames::Game);
    // Everybody looks and moves in their own way.
    for (int i = 0; const TovrikPlayerRef& player : world->Find<RoundController>()->State().Players()) {
        player->avatarIndex = i < 4 ? i : SkinCatalog::ExclusiveIndexBase;
        player->auraIndex = player->revealAnimationIndex = i++;
    }
}

void BuildGamePage(Node*) {
    SetUpSampleGame();
    Play(SimulatedPlayers(4));
}

void BuildVersusPage(Node*) {
    SetUpSampleGame();
    constexpr std::int32_t seed = 17;
    GameSession& session = *GameSession::Instance();
    session.StartSoloGame(SoloMode::DailyChallenge, seed);
    std::vector<TeamSide> teams{TeamSide::Blue};
    for (int i = 1; i <= std::max(SimulatedPlayers(3), 1); ++i) {
        session.State().AddPlayer(std::make_shared<TovrikPlayer>(std::string(DevPlayerNames::IdPrefix) + ToText(i),
                                                                 DevPlayerNames::At(i), false, false));
        teams.push_back(i % 2 == 0 ? TeamSide::Blue : TeamSide::Red);
    }
    session.State().StartGame(session.Theme(), seed, TableSettings::EffectiveRoundCount(), nullptr, teams);
    Play(0);
}

}  // namespace

std::vector<GalleryPage> GamePages() {
    return {
        {"Game", BuildGamePage, 0.5, 1},      // the argument is how many simulated players there are
        {"Versus", BuildVersusPage, 0.5, 1},  // the same between two teams
    };
}

}  // namespace tovrik
