// Right-to-left text for a renderer that draws letters in the order of the string: Arabic letters take the forms in
// which they join, and what reads the other way than its paragraph is turned round.
#pragma once
#include <string>
#include <string_view>

namespace tovrik {

class ArabicText {
public:
    static bool ContainsRtl(std::string_view text);

    // The string to draw. A right-to-left one is to be placed from the right edge leftwards, any other as usual. With
    // rich text on, marks such as <b> stay whole and in place.
    static std::string Process(std::string_view text, bool isRichText, bool& isRightToLeft);
};

}  // namespace tovrik
