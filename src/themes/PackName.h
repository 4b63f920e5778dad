// How a sound pack is called in front of players, known here or not.
#pragma once
#include <string>

namespace tovrik {

struct PackName {
    static std::string Of(const std::string& themeId);  // from outside: draw it without marks
};

}  // namespace tovrik
