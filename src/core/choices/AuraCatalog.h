// The auras: effects around a character.
#pragma once
#include "core/choices/CosmeticCatalog.h"
#include "engine/scene/Geometry3D.h"

namespace tovrik {

struct AuraEntry : Cosmetic {
    Vec3 offset{0, 0.5f, 0};  // of the effect, from the character

    const std::string& Effect() const { return shows; }  // see AuraEffect.h
    bool HasEffect() const { return !shows.empty(); }

    template <class F> void Fields(F& f) {
        f("effect", shows);
        Cosmetic::Fields(f);
        f("offsetX", offset.x);
        f("offsetY", offset.y);
        f("offsetZ", offset.z);
    }
};

class AuraCatalog : public CosmeticCatalog<AuraCatalog, AuraEntry> {
public:
    static constexpr const char *ResourcePath = "Auras", *InventoryItemType = "Aura";

    AuraCatalog() = default;
    const std::vector<AuraEntry>& Auras() const { return entries; }
    std::string EffectAt(int index) const { return At(index) ? At(index)->Effect() : ""; }
    std::string LabelAt(int index) const { return At(index) ? At(index)->Label() : ""; }

    template <class F> void Fields(F& f) {
        f("defaultId", defaultId);
        f("auras", entries);
    }
};

}  // namespace tovrik
