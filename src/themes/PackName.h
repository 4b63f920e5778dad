// How a sound pack is called in front of players, known here or not.
#pragma once
#include <string>
#include <string_view>

namespace tovrik {

struct PackName {
    static std::string Of(const std::string& themeId);  // from outside: draw it without marks
    // What somebody wrote as a name, as one line of a length that a label can deal with.
    static std::string OneLine(std::string_view written);
};

}  // namespace tovrik
