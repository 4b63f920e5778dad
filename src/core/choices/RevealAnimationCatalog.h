// The reveal animations: what a character does when the player's take is revealed.
#pragma once
#include "core/choices/CosmeticCatalog.h"

namespace tovrik {

struct RevealAnimationEntry : Cosmetic {
    float Speed = 1;
    float JumpHeight = 0, JumpStart = 0, JumpDuration = 0.6f;  // metres and seconds: a leap on top of the clip's own

    const std::string& Clip() const { return Shows; }  // by name: every character's model holds it
    float PlaybackSpeed() const { return Speed > 0.01f ? Speed : 1; }
    bool Jumps() const { return JumpHeight > 0.001f && JumpDuration > 0.001f; }
    float HeightAt(float seconds) const {  // since the animation began
        const float part = Jumps() ? (seconds - JumpStart) / JumpDuration : 0;
        return part <= 0 || part >= 1 ? 0 : 4 * JumpHeight * part * (1 - part);
    }

    template <class F> void Fields(F& f) {
        f("clip", Shows);
        Cosmetic::Fields(f);
        f("speed", Speed);
        f("jumpHeight", JumpHeight);
        f("jumpStart", JumpStart);
        f("jumpDuration", JumpDuration);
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
