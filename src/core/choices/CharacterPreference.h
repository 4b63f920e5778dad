// The character the player is.
#pragma once
#include "core/choices/SkinCatalog.h"
#include "core/choices/StoredChoice.h"

namespace tovrik {

class CharacterPreference : public StoredChoice<CharacterPreference> {
public:
    static constexpr const char* Key = "tovrik.skin";

    // The index to wear: the chosen one, or the first unlocked one while that is locked or unknown. 0: there are none.
    static int Chosen();
    static const SkinEntry* ChosenEntry();
    static void Choose(int index);
};

}  // namespace tovrik
