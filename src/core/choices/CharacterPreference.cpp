#include "core/choices/CharacterPreference.h"

#include "backend/PlayerProgress.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"

namespace tovrik {

int CharacterPreference::Chosen() {
    const SkinCatalog* catalog = SkinCatalog::Instance();
    if (!catalog) return 0;
    const int index = catalog->IndexOf(ChosenId());
    return index >= 0 && catalog->IsUnlocked(index) ? index : catalog->FirstUnlocked();
}

const SkinEntry* CharacterPreference::ChosenEntry() {
    const SkinCatalog* catalog = SkinCatalog::Instance();
    return catalog ? catalog->EntryAt(Chosen()) : nullptr;
}

void CharacterPreference::Choose(int index) {
    const SkinCatalog* catalog = SkinCatalog::Instance();
    if (!catalog || catalog->Total() == 0) return;
    index = catalog->Wrap(index);
    if (!catalog->IsUnlocked(index))
        return Log::Warning("[Skins] Choix refuse : '" + catalog->IdAt(index) + "' demande le " +
                            Format("niveau {0}, le joueur est niveau ", catalog->UnlockLevelAt(index)) +
                            Format("{0}.", PlayerProgress::Level()));
    Store(catalog->IdAt(index));
}

}  // namespace tovrik
