// The scenes between boot and lobby, and the solo screen: their stage, their cast, and the screen that runs them.
#pragma once

namespace tovrik {

class Node;
void BuildMainMenu(Node* scene);
void BuildMatchmaking(Node* scene);
void BuildSolo(Node* scene);

}  // namespace tovrik
