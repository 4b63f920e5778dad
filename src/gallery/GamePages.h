// Pages that show pieces of the game itself.
#pragma once

namespace tovrik {

class Node;

void BuildShapeTransitionPage(Node* scene);  // half closed, as the next
void BuildWipeTransitionPage(Node* scene);

}  // namespace tovrik
