// The gallery's pages for the interface: every widget, layout, picture and text style.
#pragma once
#include <vector>

namespace tovrik {

class Node;

struct InterfacePage {
    const char* name;
    void (*build)(Node* scene);
    int arguments = 0;  // the most that it takes
};

const std::vector<InterfacePage>& InterfacePages();

}  // namespace tovrik
