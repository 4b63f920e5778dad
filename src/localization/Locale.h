// One language of the game.
#pragma once
#include <string>
#include <string_view>

#include "engine/base/Format.h"

namespace tovrik {

struct Locale {
    std::string code;        // "fr", or a regional form such as "pt-BR"
    std::string nativeName;  // as its speakers write it
    bool isRightToLeft = false;
    NumberRules numbers = {};
    std::string_view listComma = ", ";  // between names
};

}  // namespace tovrik
