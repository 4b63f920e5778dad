// The whole stage of a game's scene: decor, lights, microphone, cameras, and the cast with all that moves it. It needs
// the scene's RoundController to exist, and is followed by whatever begins the game.
#pragma once

namespace tovrik {

class Node;

void BuildGameStage(Node* scene);

}  // namespace tovrik
