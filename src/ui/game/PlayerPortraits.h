// The portraits of the characters, by skin.
#pragma once
#include "engine/interface/Pictures.h"

namespace tovrik {

class PlayerPortraits {
public:
    static constexpr const char* Folder = "Portraits";

    // None for a skin without a portrait, which is told once: test it with `size`. Any index finds one while the game
    // has no catalogue of skins.
    static Picture For(int skinIndex);
    static void ForgetCache();
};

}  // namespace tovrik
