#include "ui/game/PlayerPortraits.h"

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
std::optional<std::vector<std::string>> allPortraits;  // paths, for a game without a catalogue

Picture Read(const std::string& id) {
    const std::string path = std::string(PlayerPortraits::Folder) + "/" + id;
    if (Resources::Find(path, {".png", ".jpg"})) return Pictures::Load(path);
    Log::Warning("[Portraits] Aucun portrait pour '" + id +
                 "' : la carte restera vide. Lancer TOVRIK/Stage/Generer les portraits des personnages.");
    return {};
}

}  // namespace

Picture PlayerPortraits::For(int skinIndex) {
    const SkinCatalog* catalogue = SkinCatalog::Instance();
    if (catalogue && catalogue->Total() > 0) {
        const std::string id = catalogue->IdAt(skinIndex);
        if (id.empty()) return {};
        auto known = portraits.find(id);
        if (known == portraits.end()) known = portraits.emplace(id, Read(id)).first;
        return known->second;
    }
    if (!allPortraits) allPortraits = Resources::All(Folder, {".png", ".jpg"});
    if (allPortraits->empty()) return {};
    const int count = static_cast<int>(allPortraits->size());
    return Pictures::Load((*allPortraits)[static_cast<std::size_t>(WrapIndex(skinIndex, count))]);
}

void PlayerPortraits::ForgetCache() {
    portraits.clear();
    allPortraits.reset();
}

}  // namespace tovrik
