// Pages that show the look of the game: its toolkit, and the menu as it lies behind panels.
#pragma once

namespace tovrik {

class Node;

void BuildStylePage(Node* scene);
void BuildPanelsPage(Node* scene);
void BuildMenuScenePage(Node* scene);
void BuildPacksPage(Node* scene);

}  // namespace tovrik
