#include "engine/scene/Templates.h"

#include <map>

#include "engine/scene/Node.h"

namespace tovrik {

namespace {
std::map<std::string, Templates::Builder, std::less<>> builders;
}  // namespace

void Templates::Register(std::string path, Builder build) {
    builders.insert_or_assign(std::move(path), std::move(build));
}

bool Templates::Has(std::string_view path) { return builders.contains(path); }

Node* Templates::Make(std::string_view path, Node* parent) {
    auto it = builders.find(path);
    if (it == builders.end()) return nullptr;
    Node* made = parent->AddChild(std::string(path.substr(path.rfind('/') + 1)));
    auto build = it->second;  // it may register others
    build(made);
    return made;
}

void Templates::Reset() { builders.clear(); }

}  // namespace tovrik
