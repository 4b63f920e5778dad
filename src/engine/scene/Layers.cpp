#include "engine/scene/Layers.h"

#include <algorithm>
#include <vector>

namespace tovrik {

namespace {
std::vector<std::string> names{"Default"};
}  // namespace

int Layers::Find(std::string_view name) {
    auto it = std::ranges::find(names, name);
    return it == names.end() ? -1 : static_cast<int>(it - names.begin());
}

int Layers::Define(std::string_view name) {
    int known = Find(name);
    if (known >= 0 || names.size() == Most) return known;
    names.emplace_back(name);
    return static_cast<int>(names.size()) - 1;
}

void Layers::Reset() { names = {"Default"}; }

}  // namespace tovrik
