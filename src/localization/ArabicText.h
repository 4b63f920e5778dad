// Right-to-left text for a renderer that draws one letter after another: Arabic letters take the forms in which they
// join, and in each line what reads the other way than its paragraph is turned round.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/interface/LineLetter.h"

namespace tovrik {

class ArabicText {
public:
    static bool ContainsRtl(std::string_view text);

    // A line of the player's language that begins with a name or a number reads as its own words do: where that would
    // begin it the other way, an invisible mark comes first.
    static std::string Directed(std::string line, bool isRightToLeft);

    // A name that reads the other way than the sentence it is put into, with invisible marks that keep a "…" or "!" at
    // its end there. None when it needs no such marks.
    static std::optional<std::string> Embedded(std::string_view name, bool isRightToLeft);

    // The letters to draw, still in reading order, and each in its old place. With rich text on, marks such as <b> stay
    // whole and in place.
    static std::string Process(std::string_view text, bool isRichText, bool& isRightToLeft);

    // For each line of such a text, once it is known where lines end: a LineOrder.
    static void Order(std::span<LineLetter> line, bool isRightToLeft);
};

}  // namespace tovrik
