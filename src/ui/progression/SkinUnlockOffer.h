// Why a skin is locked, and what the player can do about it at once: invite a friend, join the community, or get the
// season pass.
#pragma once
#include <string>

namespace tovrik {

class SkinCatalog;

struct SkinLockLabel {
    static std::string For(const SkinCatalog* skins, int skin);  // empty for a skin that may be worn
};

struct SkinUnlockOffer {
    static bool Exists(const SkinCatalog* skins, int skin);
    static std::string Label(const SkinCatalog* skins, int skin);  // empty without an offer
    static bool Run(const SkinCatalog* skins, int skin);           // false: nothing has opened
};

}  // namespace tovrik
