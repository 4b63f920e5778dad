// The reveal animations: what a character does when the player's take is revealed.
#pragma once
#include "core/choices/CosmeticCatalog.h"

namespace tovrik {

struct RevealAnimationEntry : Cosmetic {
    float speed = 1;
    float jumpHeight = 0, jumpStart = 0, jumpDuration = 0.6f;  // metres and seconds: a leap on top of the clip's own

    const std::string& Clip() const { return shows; }  // by name: every character's model holds it
    float PlaybackSpeed() const { return speed > 0.01f ? speed : 1; }
    bool Jumps() const { return jumpHeight > 0.001f && jumpDuration > 0.001f; }
    float HeightAt(float seconds) const {  // since the animation began
        const float part = Jumps() ? (seconds - jumpStart) / jumpDuration : 0;
        return part <= 0 || part >= 1 ? 0 : 4 * jumpHeight * part * (1 - part);
    }

    template <class F> void Fields(F& f) {
        f("clip", shows);
        Cosmetic::Fields(f);
        f("speed", speed);
        f("jumpHeight", jumpHeight);
        f("jumpStart", jumpStart);
        f("jumpDuration", jumpDuration);
    }
};

class RevealAnimationCatalog : public CosmeticCatalog<RevealAnimationCatalog, RevealAnimationEntry> {
public:
    static constexpr const char *ResourcePath = "RevealAnimations", *InventoryItemType = "RevealAnimation";

    RevealAnimationCatalog() = default;
    const std::vector<RevealAnimationEntry>& Animations() const { return entries; }
    const RevealAnimationEntry* EntryAt(int index) const { return At(index); }
    std::string ClipAt(int index) const { return At(index) ? At(index)->Clip() : ""; }
    std::string ClipFor(std::string_view id) const { return EntryFor(id) ? EntryFor(id)->Clip() : ""; }
    int IndexOf(std::string_view id) const { return CosmeticCatalog::IndexOf(Trim(id)); }

    template <class F> void Fields(F& f) {
        f("defaultId", defaultId);
        f("animations", entries);
    }
};

}  // namespace tovrik
