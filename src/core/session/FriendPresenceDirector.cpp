#include "core/session/FriendPresenceDirector.h"

#include "core/scenes/SceneNames.h"
#include "core/session/FriendJoinPreference.h"
#include "engine/device/Application.h"
#include "engine/scene/Scenes.h"
#include "networking/NetworkService.h"

namespace tovrik {

void FriendPresenceDirector::OnSingletonAwake() {
    node->name = "[FriendPresenceDirector]";
    OnUntilDestroyed(FriendJoinPreference::Changed, [this] { PublishNow(); });
    OnUntilDestroyed(Application::Quitting, [] { FriendServices::ClearPresence(); });
}

void FriendPresenceDirector::Frame() {
    if (world->realTime < nextPoll) return;
    nextPoll = world->realTime + PollSeconds;
    Publish();
}

void FriendPresenceDirector::PublishNow() {
    nextPoll = 0;
    Publish();
}

void FriendPresenceDirector::Publish() {
    Presence now = Read();
    if (published == now) return;
    published = std::move(now);
    FriendServices::PublishPresence(published->state, published->joinCode);
}

FriendPresenceDirector::Presence FriendPresenceDirector::Read() {
    const std::string scene = Scenes::Active();
    if (scene == SceneNames::Game || scene == SceneNames::Results) return {FriendState::InGame, ""};
    if (scene != SceneNames::Lobby) return {FriendState::Playing, ""};
    const INetworkService* network = NetworkServices::Current();
    std::string code = network ? network->RoomCode() : "";
    if (code.empty()) return {FriendState::Playing, ""};
    return {FriendState::InLobby, FriendJoinPreference::Allowed() ? std::move(code) : ""};
}

}  // namespace tovrik
