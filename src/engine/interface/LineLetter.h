// One letter of a line that holds words of both directions, on its way from reading order to its place.
#pragma once
#include <cstddef>
#include <span>

namespace tovrik {

struct LineLetter {
    char32_t code = 0;           // 0: a sprite
    std::size_t letter = 0;      // its place in the text
    bool isRightToLeft = false;  // its beginning is its right side
};

// Puts a line's letters from reading order into the one in which they are drawn: from the right edge leftwards in a
// right-to-left text, else from left to right. May also exchange codes: brackets open the other way.
using LineOrder = void (*)(std::span<LineLetter> line, bool isRightToLeft);

}  // namespace tovrik
