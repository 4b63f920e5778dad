#include "ui/game/PlayerPortraits.h"

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "core/choices/SkinCatalog.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Resources.h"

namespace tovrik {

namespace {

std::map<std::string, Picture> portraits;              // by skin; misses, too
std::optional<std::vector<std::string>> allPortraits;  // paths

const std::vector<std::string>& AllPortraits() {
    if (!allPortraits) allPortraits = Resources::All(PlayerPortraits::Folder, {".png", ".jpg"});
    return *allPortraits;
}

// A skin may have one under its id; else it is the catalogue's picture.
Picture Read(const std::string& id, const std::string& icon) {
    const std::string own = std::string(PlayerPortraits::Folder) + "/" + id;
    const std::string& path = std::ranges::find(AllPortraits(), own) != AllPortraits().end() ? own : icon;
    if (!path.empty() && Resources::Find(path, {".png", ".jpg"})) return Pictures::Load(path);
    Log::Warning("[Portraits] Aucun portrait pour '" + id +
                 "' : la carte restera vide. Lancer TOVRIK/Stage/Generer les portraits des personnages.");
    return {};
}

}  // namespace

Picture PlayerPortraits::For(int skinIndex) {
    const SkinCatalog* catalogue = SkinCatalog::Instance();
    if (catalogue && catalogue->Total() > 0) {
        const SkinEntry* skin = catalogue->EntryAt(skinIndex);
        const std::string id = skin ? skin->Id() : "";
        if (id.empty()) return {};
        auto known = portraits.find(id);
        if (known == portraits.end()) known = portraits.emplace(id, Read(id, skin->icon)).first;
        return known->second;
    }
    if (AllPortraits().empty()) return {};
    const int count = static_cast<int>(AllPortraits().size());
    return Pictures::Load(AllPortraits()[static_cast<std::size_t>(WrapIndex(skinIndex, count))]);
}

void PlayerPortraits::ForgetCache() {
    portraits.clear();
    allPortraits.reset();
}

}  // namespace tovrik
