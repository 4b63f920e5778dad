// What each scene consists of.
#pragma once

namespace tovrik {

class Node;

void RegisterScenes();                              // every one of SceneNames
void BuildGame(Node* scene, int simulatedPlayers);  // a scene of SceneNames::Game; they join a test game only

}  // namespace tovrik
