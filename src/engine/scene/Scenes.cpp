#include "engine/scene/Scenes.h"

#include <map>
#include <utility>

#include "engine/scene/World.h"

namespace tovrik {

namespace {
std::map<std::string, Scenes::Builder, std::less<>> builders;
std::string requested;
}  // namespace

void Scenes::Register(std::string name, Builder build) { builders.insert_or_assign(std::move(name), std::move(build)); }

bool Scenes::IsKnown(std::string_view name) { return builders.contains(name); }
bool Scenes::IsLoading() { return !requested.empty(); }
std::string Scenes::Active() { return world ? world->scene->name : ""; }

bool Scenes::Load(std::string_view name) {
    if (!IsKnown(name)) return false;
    requested = name;
    return true;
}

bool Scenes::LoadNow(std::string_view name) {
    auto it = builders.find(name);
    if (it == builders.end()) return false;
    std::string active = it->first;
    Builder build = it->second;
    Node* scene = world->ChangeScene(active);
    try {
        build(scene);
    } catch (...) { LogException("scene " + active); }
    ActiveChanged.Raise(active);
    Loaded.Raise(active);
    return true;
}

void Scenes::Proceed() {
    if (requested.empty()) return;
    std::string name = std::exchange(requested, {});
    LoadNow(name);
}

void Scenes::Reset() {
    builders.clear();
    requested.clear();
    ActiveChanged.Clear();
    Loaded.Clear();
}

}  // namespace tovrik
