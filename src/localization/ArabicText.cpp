#include "localization/ArabicText.h"

#include <algorithm>
#include <array>
#include <span>
#include <utility>
#include <vector>

#include "engine/base/Text.h"

namespace tovrik {

namespace {

// A whole mark, or one letter.
struct Token {
    std::string_view tag;
    char32_t letter = 0;
};
using Tokens = std::span<Token>;

constexpr char32_t Lam = 0x0644, Tatweel = 0x0640;
// Invisible, and read as letters of their direction.
constexpr char32_t LeftToRightMark = 0x200E, RightToLeftMark = 0x061C;
// Stands where a ligature took a letter in, so that every letter keeps its place.
constexpr char32_t Absorbed = RightToLeftMark;

constexpr bool IsRtl(char32_t c) {
    return (c >= 0x0590 && c <= 0x08FF) || (c >= 0xFB1D && c <= 0xFDFF) || (c >= 0xFE70 && c <= 0xFEFF);
}
bool IsLtr(char32_t c) {  // what lies beyond the basic plane, emoji above all, has no direction
    return c == LeftToRightMark || (c != 0 && c <= 0xFFFF && !IsRtl(c) && (IsLetter(c) || IsDigit(c)));
}
constexpr bool IsTransparent(char32_t c) {  // marks above and below letters
    return (c >= 0x064B && c <= 0x065F) || c == 0x0670 || (c >= 0x06D6 && c <= 0x06ED);
}
constexpr bool IsDigit(char32_t c, bool isArabic) {
    return isArabic ? (c >= 0x0660 && c <= 0x0669) || (c >= 0x06F0 && c <= 0x06F9) : c >= '0' && c <= '9';
}
constexpr bool IsAnyDigit(char32_t c) { return IsDigit(c, false) || IsDigit(c, true); }
constexpr bool IsInsideNumbers(char32_t c) {  // 2.5, 1,000, 12:30, 3/4, and the Arabic point and thousands mark
    return c == '.' || c == ',' || c == ':' || c == '/' || c == 0x066B || c == 0x066C;
}

// ---- Letters that join ----

struct LetterForms {
    char32_t isolated = 0, final = 0, initial = 0, medial = 0;  // 0: none
};
constexpr char32_t FirstLetter = 0x0621, LastLetter = 0x06CC;

constexpr auto Forms = [] {
    // A letter has 1, 2 or 4 forms, in this order; those of neighbouring letters follow each other.
    struct Run {
        char32_t letter, form;
        std::string_view counts;
    };
    constexpr Run runs[] = {
        {0x0621, 0xFE80, "12222424244444222244444444"},
        {0x0641, 0xFED1, "4444444224"},
        {0x0671, 0xFB50, "2"},  // alef wasla
        {0x067E, 0xFB56, "4"},  // peh
        {0x0686, 0xFB7A, "4"},  // tcheh
        {0x0698, 0xFB8A, "2"},  // jeh
        {0x06A9, 0xFB8E, "4"},  // keheh
        {0x06AF, 0xFB92, "4"},  // gaf
        {0x06CC, 0xFBFC, "4"},  // Farsi yeh
    };
    std::array<LetterForms, LastLetter - FirstLetter + 1> forms{};
    for (auto [letter, form, counts] : runs)
        for (const char count : counts) {
            LetterForms& f = forms[letter++ - FirstLetter];
            f.isolated = form++;
            if (count > '1') f.final = form++;
            if (count > '2') f.initial = form++, f.medial = form++;
        }
    constexpr char32_t alefMaksura = 0x0649;  // its last two forms came later
    forms[alefMaksura - FirstLetter].initial = 0xFBE8;
    forms[alefMaksura - FirstLetter].medial = 0xFBE9;
    return forms;
}();

constexpr LetterForms FormsOf(char32_t c) {
    return c >= FirstLetter && c <= LastLetter ? Forms[c - FirstLetter] : LetterForms{};
}
constexpr bool JoinsForward(char32_t c) { return c == Tatweel || FormsOf(c).initial != 0; }
constexpr bool JoinsBackward(char32_t c) { return c == Tatweel || FormsOf(c).final != 0; }

// The isolated form of the two in one, which its final form follows; 0 for other letters.
constexpr char32_t LamAlef(char32_t alef) {
    switch (alef) {
        case 0x0622: return 0xFEF5;
        case 0x0623: return 0xFEF7;
        case 0x0625: return 0xFEF9;
        case 0x0627: return 0xFEFB;
        default: return 0;
    }
}

// The letter before or after a place, marks skipped; `place` moves to it. 0 at the ends and at a rich-text mark.
char32_t Neighbour(std::u32string_view letters, std::size_t& place, int step) {
    do {
        place += std::size_t(step);  // below the first place it wraps past the last one
        if (place >= letters.size()) return 0;
    } while (IsTransparent(letters[place]));
    return letters[place];
}

void Shape(Tokens tokens) {
    thread_local std::u32string letters;  // as they were: forms written meanwhile decide nothing
    letters.clear();
    for (const Token& token : tokens) letters += token.letter;

    for (std::size_t i = 0; i < tokens.size(); ++i) {
        const LetterForms forms = FormsOf(letters[i]);
        if (forms.isolated == 0) continue;
        std::size_t before = i, after = i;
        const bool isJoinedBefore = forms.final != 0 && JoinsForward(Neighbour(letters, before, -1));
        const char32_t next = Neighbour(letters, after, 1);
        if (const char32_t ligature = letters[i] == Lam ? LamAlef(next) : 0) {
            tokens[i].letter = ligature + (isJoinedBefore ? 1 : 0);
            tokens[after].letter = Absorbed;
            i = after;
            continue;
        }
        const bool isJoinedAfter = forms.initial != 0 && JoinsBackward(next);
        tokens[i].letter = isJoinedAfter ? (isJoinedBefore ? forms.medial : forms.initial)
                                         : (isJoinedBefore ? forms.final : forms.isolated);
    }
}

// ---- Order ----

bool FirstStrongIsRtl(Tokens tokens) {
    for (const Token& token : tokens) {
        if (IsRtl(token.letter)) return true;
        if (IsLtr(token.letter)) return false;
    }
    return false;
}

constexpr std::u32string_view Pairs = U"()[]{}\u00AB\u00BB";

char32_t Mirror(char32_t c) {
    const std::size_t place = Pairs.find(c);
    return place == Pairs.npos ? c : Pairs[place ^ 1];
}

using Line = std::span<LineLetter>;

// Turns letters round, so that they read the other way than before.
void Reverse(Line run) {
    std::ranges::reverse(run);
    for (LineLetter& letter : run) letter.isRightToLeft = !letter.isRightToLeft;
}

void MirrorAll(Line some) {
    for (LineLetter& letter : some) letter.code = Mirror(letter.code);
}

// Numbers read from left to right in every language. `isCounted` tells which digits make one.
template <class F> void FixNumbers(Line line, F isCounted) {
    for (std::size_t i = 0; i < line.size(); ++i) {
        if (!isCounted(line[i].code)) continue;
        std::size_t end = i + 1;
        while (end < line.size() &&
               (isCounted(line[end].code) ||
                (IsInsideNumbers(line[end].code) && end + 1 < line.size() && isCounted(line[end + 1].code))))
            ++end;
        Reverse(line.subspan(i, end - i));
        i = end - 1;
    }
}

// The end of the run that reads the other way than its paragraph and starts at `start`.
std::size_t EndOfRun(Line line, std::size_t start, bool isRtl) {
    std::size_t end = start + 1;
    for (std::size_t i = end; i < line.size(); ++i) {
        const char32_t c = line[i].code;
        const bool isNumber = IsDigit(c, false);
        if (isRtl ? IsRtl(c) : IsLtr(c) && !isNumber) break;
        const bool isPercent = c == '%' && IsDigit(line[i - 1].code, false);
        if ((isRtl ? IsLtr(c) : IsRtl(c) || isNumber) || isPercent) end = i + 1;
    }
    // What opened inside closes inside: "Bob (the best)".
    const char32_t next = end < line.size() ? line[end].code : 0, opening = Mirror(next);
    const auto count = [&](char32_t c) {
        return std::ranges::count(line.subspan(start, end - start), c, &LineLetter::code);
    };
    const bool closes = opening != next && Pairs.find(next) % 2 == 1;
    if (closes && count(opening) > count(next)) ++end;
    return end;
}

// ---- Rich text ----

bool LooksLikeTag(std::string_view body) {
    if (body.empty() || body.find_first_of("\n<") != body.npos) return false;
    return body.front() == '/' || body.front() == '#' || IsLetter(NextLetter(body));
}

void Tokenize(std::string_view text, bool isRichText, std::vector<Token>& tokens) {
    while (!text.empty()) {
        const std::size_t end = isRichText && text.front() == '<' ? text.find('>') : text.npos;
        if (end != text.npos && LooksLikeTag(text.substr(1, end - 1))) {
            tokens.push_back({.tag = text.substr(0, end + 1)});
            text.remove_prefix(end + 1);
        } else {
            tokens.push_back({.letter = NextLetter(text)});
        }
    }
}

std::string MarkOf(bool isRightToLeft) {
    std::string mark;
    AppendUtf8(mark, isRightToLeft ? RightToLeftMark : LeftToRightMark);
    return mark;
}

}  // namespace

bool ArabicText::ContainsRtl(std::string_view text) {
    constexpr unsigned char firstLead = 0xD6;  // smaller bytes begin or continue letters below U+0580
    while (!text.empty()) {
        if (static_cast<unsigned char>(text.front()) < firstLead)
            text.remove_prefix(1);
        else if (IsRtl(NextLetter(text)))
            return true;
    }
    return false;
}

std::string ArabicText::Directed(std::string line, bool isRightToLeft) {
    if (!ContainsRtl(line)) return line;
    bool isFirst = true, isTurned = false, hasWords = false;
    for (std::string_view rest = line; !rest.empty() && !hasWords;) {
        const char32_t letter = NextLetter(rest);
        const bool isRtl = IsRtl(letter);
        if (!isRtl && !IsLtr(letter)) continue;
        if (std::exchange(isFirst, false)) isTurned = isRtl != isRightToLeft;
        hasWords = isRtl == isRightToLeft && !IsAnyDigit(letter);
    }
    return isTurned && hasWords ? MarkOf(isRightToLeft) + line : line;
}

std::optional<std::string> ArabicText::Embedded(std::string_view name, bool isRightToLeft) {
    if (!isRightToLeft && !ContainsRtl(name)) return {};
    if (name.find("://") != name.npos) return {};  // an address may be copied, and works without marks only
    thread_local std::vector<Token> tokens;
    tokens.clear();
    Tokenize(name, true, tokens);
    if (std::ranges::any_of(tokens, [](const Token& token) { return !token.tag.empty(); })) return {};
    const auto isStrong = [](const Token& token) { return IsRtl(token.letter) || IsLtr(token.letter); };
    const auto first = std::ranges::find_if(tokens, isStrong);
    if (first == tokens.end() || IsRtl(first->letter) == isRightToLeft) return {};
    if (first == tokens.begin() && isStrong(tokens.back())) return {};
    const std::string mark = MarkOf(!isRightToLeft);
    return mark + std::string(name) + mark;
}

std::string ArabicText::Process(std::string_view text, bool isRichText, bool& isRightToLeft) {
    isRightToLeft = false;
    if (!ContainsRtl(text)) return std::string(text);
    thread_local std::vector<Token> tokens;  // kept for the next text
    tokens.clear();
    Tokenize(text, isRichText, tokens);
    Shape(tokens);
    isRightToLeft = FirstStrongIsRtl(tokens);

    std::string result;
    result.reserve(text.size() * 3 / 2);  // the joined forms take three bytes, the letters two
    for (const Token& token : tokens) {
        result += token.tag;
        if (token.letter != 0) AppendUtf8(result, token.letter);
    }
    return result;
}

void ArabicText::Order(std::span<LineLetter> line, bool isRightToLeft) {
    for (LineLetter& letter : line) letter.isRightToLeft = isRightToLeft;
    for (std::size_t i = 0; i < line.size();) {
        if (isRightToLeft ? !IsLtr(line[i].code) : !IsRtl(line[i].code)) {
            if (isRightToLeft) MirrorAll(line.subspan(i, 1));
            ++i;
            continue;
        }
        const std::size_t end = EndOfRun(line, i, isRightToLeft);
        const Line run = line.subspan(i, end - i);
        Reverse(run);
        if (!isRightToLeft) {
            FixNumbers(run, IsAnyDigit);
            MirrorAll(run);
        }
        i = end;
    }
    if (isRightToLeft) FixNumbers(line, [](char32_t c) { return IsDigit(c, true); });
}

}  // namespace tovrik
