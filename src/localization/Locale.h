// One language of the game.
#pragma once
#include <string>

namespace tovrik {

struct Locale {
    std::string code;        // "fr", or a regional form such as "pt-BR"
    std::string nativeName;  // as its speakers write it
    bool isRightToLeft = false;
};

}  // namespace tovrik
