// Any bytes as text, whole letters or not.
#include "engine/base/Text.h"

#include "engine/base/Files.h"
#include "engine/interface/Markup.h"
#include "engine/web/Http.h"
#include "localization/ArabicText.h"
#include "tests/fuzz/Fuzz.h"

namespace tovrik {

void Try(std::span<const std::uint8_t> input) {
    const std::string_view text = AsText(input);
    const std::string valid = ValidUtf8(std::string(text));
    Demand(ToUtf8(ToLetters(text)) == valid && FromUtf16(ToUtf16(text)) == valid, "all ways to mend a text agree");
    Demand(ValidUtf8(valid) == valid, "a sound text stays as it is");
    const std::size_t units = Utf16Length(text);
    Demand(ToUtf16(text).size() == units, "the length is that of the units");
    for (const std::size_t most : {std::size_t(0), units / 2, units}) {
        const std::string cut = CutUtf16(text, most);
        Demand(Utf16Length(cut) <= most && text.starts_with(cut), "a cut text is a beginning of the limit's length");
    }

    const std::string_view half = text.substr(text.size() / 2), other = text.substr(0, text.size() / 2);
    Demand(CompareOrdinal(half, other) == -CompareOrdinal(other, half), "an order has two sides");
    Demand(CompareNames(half, other) == -CompareNames(other, half), "an order has two sides");
    Demand(EqualsIgnoreCase(text, ToUpper(text)) || text != valid, "only the case was changed");
    Demand(Compose(Decompose(valid)) == Compose(valid), "accents come back to their letters");
    Demand(Trim(Trim(text)) == Trim(text) && IsBlank(text) == Trim(text).empty(), "trimmed is trimmed");
    Demand(Join(Split(text, 'a'), "a") == text, "the parts make up the whole");

    const std::string name = Files::SafeName(text);
    Demand(name.find_first_of(std::string_view("/\\\0\n", 4)) == name.npos && name != "." && name != "..",
           "a safe name is one harmless segment");
    EscapeForm(text);
    EscapeUri(text);
    IsSecureAddress(text);

    const std::string literal = WithoutMarks(text);
    MarkupReader marked(literal, true);
    for (MarkupReader::Piece piece; marked.Next(piece);)
        Demand(piece.letter != 0 && marked.style.size == 1 && !marked.style.isBold && marked.links.empty(),
               "no part of a literal text is a mark");

    for (const bool isRichText : {false, true}) {
        bool isRightToLeft = false;
        const std::string shown = ArabicText::Process(text, isRichText, isRightToLeft);
        Demand(Utf16Length(shown) <= units, "shaping joins letters, it makes none");
        Demand(ArabicText::ContainsRtl(text) || (shown == text && !isRightToLeft), "other scripts stay as they are");
    }
}

}  // namespace tovrik
