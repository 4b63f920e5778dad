// The scene of the lobby: its stage, and the screen that runs it.
#pragma once

namespace tovrik {

class Node;
void BuildLobby(Node* scene);

}  // namespace tovrik
