// The player's choice from the auras or the reveal animations. `Choice` names its Key, and for the log its Tag and
// Kind.
#pragma once
#include "core/choices/StoredChoice.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"

namespace tovrik {

template <class Choice, class Catalog> class CosmeticPreference : public StoredChoice<Choice> {
public:
    // The index to wear: the chosen one, or the first unlocked one while that is locked or unknown. -1: there are none.
    static int Chosen() {
        const Catalog* catalog = Catalog::Instance();
        if (!catalog || catalog->Count() == 0) return -1;
        const int index = catalog->IndexOf(StoredChoice<Choice>::ChosenId());
        return index >= 0 && catalog->IsUnlocked(index) ? index : catalog->FirstUnlocked();
    }
    static auto ChosenEntry() {  // none without a catalogue
        const int index = Chosen();
        return index < 0 ? nullptr : Catalog::Instance()->At(index);
    }

    static void Choose(int index) {
        const Catalog* catalog = Catalog::Instance();
        if (!catalog || catalog->Count() == 0) return;
        index = catalog->Wrap(index);
        const std::string id = catalog->IdAt(index), tag = "[" + std::string(Choice::Tag) + "] ";
        if (!catalog->IsUnlocked(index))
            return Log::Warning(tag + "Choix refuse : '" + id + "' n'est pas dans l'inventaire de ce compte.");
        if (const int first = catalog->IndexOf(id); first != index)
            return Log::Error(tag + Format("La case {0} porte l'identifiant '{1}', deja pris par ", index, id) +
                              Format("la case {0} : le choix ne peut pas etre ", first) +
                              "enregistre. Donner a chaque " + Choice::Kind +
                              " un RewardId qui lui est propre dans Resources/" + Catalog::ResourcePath + ".");
        StoredChoice<Choice>::Store(id);
    }

private:
    friend Choice;
    CosmeticPreference() = default;
};

}  // namespace tovrik
