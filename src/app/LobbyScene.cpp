#include "app/LobbyScene.h"

#include "engine/interface/Canvas.h"
#include "stage/TableStage.h"
#include "ui/flow/LobbyScreen.h"

namespace tovrik {

void BuildLobby(Node* scene) {
    BuildTableStage(scene, {});
    auto* cast = scene->AddChild("Cast")->Add<LobbyCast>();
    AddCanvas(scene, "Lobby")->node->Add<LobbyScreen>(cast, LoadAudioClip("Audio/PlayerJoined"));
}

}  // namespace tovrik
