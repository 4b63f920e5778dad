// The skins the player has already seen in their picker. A new player has seen those they start with.
#pragma once
#include "core/choices/SeenMarks.h"
#include "core/choices/SkinCatalog.h"

namespace tovrik {

class SkinsSeen : public SeenMarks<SkinsSeen, SkinCatalog> {
public:
    static constexpr const char* Key = "tovrik.skins.seen";

    static void Prime(const SkinCatalog& catalog) {  // only if nothing was ever stored
        if (Settings::Has(Key)) return;
        Ids seen;
        Absorb(catalog, seen);
        Save(seen);
    }
    static int UnseenCount() {
        const SkinCatalog* catalog = SkinCatalog::Instance();
        if (!catalog || catalog->Total() == 0) return 0;
        Prime(*catalog);
        return CountUnseen(*catalog, "");
    }
};

}  // namespace tovrik
