#include "gallery/RoomVisit.h"

#include "app/SceneLayouts.h"
#include "core/session/GameSession.h"
#include "engine/base/SeededRandom.h"
#include "networking/MatchState.h"
#include "networking/NetworkService.h"
#include "themes/SoundTheme.h"

namespace tovrik {

void RoomVisit::Created() {
    INetworkService& network = *NetworkServices::Current();
    OnUntilDestroyed(MatchStateProvider::Registered, [this] {
        if (!game) Play();  // otherwise another host goes on with it
    });
    OnUntilDestroyed(network.JoinFailed, [this](const std::string& why) { trouble = why; });
    if (code.empty())
        network.CreateRoom(true, RoomMode::Classic);
    else
        network.JoinRoom(code);
}

void RoomVisit::StartGame() { NetworkServices::Current()->RequestStartGame(Chance::Range(1, 1 << 30)); }

void RoomVisit::Play() {
    INetworkService& network = *NetworkServices::Current();
    GameSession& session = *GameSession::Instance();
    GameState& state = session.State();
    state.Reset();
    for (const TovrikPlayerRef& player : network.Players()) state.AddPlayer(player);
    const std::int32_t seed = MatchStateProvider::Current()->Seed();
    session.StartMultiplayerGame(seed, network.IsHost(), network.Teams());
    std::vector<std::string> sounds;
    for (const SoundReferenceRef& sound : state.RoundSounds()) sounds.push_back(sound ? sound->Id() : "");
    network.PublishRoundSounds(sounds, seed);

    Node* table = node->AddChild("Game");
    BuildGame(table, 0);
    game = table->Find<RoundController>(In::Children);
    GameStarted.Raise();
}

}  // namespace tovrik
