// The aura the player wears.
#pragma once
#include "core/choices/AuraCatalog.h"
#include "core/choices/CosmeticPreference.h"

namespace tovrik {

class AuraPreference : public CosmeticPreference<AuraPreference, AuraCatalog> {
public:
    static constexpr const char *Key = "tovrik.aura", *Tag = "Aura", *Kind = "aura";
};

}  // namespace tovrik
