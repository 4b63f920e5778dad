// How the stage answers what the players do: faces, confetti, roses, tomatoes, a scream, and pointing at each other.
#pragma once

namespace tovrik {

class Node;
class PlayerStage;

void AddReactions(Node* scene, PlayerStage* cast);

}  // namespace tovrik
