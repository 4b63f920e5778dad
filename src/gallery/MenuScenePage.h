// The menu as it lies behind panels, for the pages that show one.
#pragma once

namespace tovrik {

class Node;

void BuildMenuScenePage(Node* scene);

}  // namespace tovrik
