#include "engine/base/Text.h"

#include <gtest/gtest.h>

namespace tovrik {

TEST(Text, BrokenBytesBecomeReplacements) {
    EXPECT_EQ(ToLetters("aé…漢😀"), U"aé…漢😀");
    EXPECT_EQ(ToUtf8(U"aé…漢😀"), "aé…漢😀");
    struct Case {
        std::string_view bytes;
        std::u32string_view letters;
    };
    const Case cases[] = {
        {"a\xFF", U"a\uFFFD"},                              // no lead at all
        {"\xE6\xBC", U"\uFFFD\uFFFD"},                      // cut short
        {"\xC0\xAF", U"\uFFFD\uFFFD"},                      // a slash spelt too long
        {"\xED\xA0\x80", U"\uFFFD\uFFFD\uFFFD"},            // half a surrogate pair
        {"\xF4\x90\x80\x80", U"\uFFFD\uFFFD\uFFFD\uFFFD"},  // beyond the last letter
        {"\xC3(", U"\uFFFD("},                              // the next letter survives
    };
    for (const Case& c : cases) {
        EXPECT_EQ(ToLetters(c.bytes), c.letters);
        EXPECT_EQ(ValidUtf8(std::string(c.bytes)), ToUtf8(c.letters));
    }
    EXPECT_EQ(ValidUtf8("é\uFFFDé"), "é\uFFFDé");
}

TEST(Text, CountsUtf16Units) {
    EXPECT_EQ(ToUtf16("é😀"), u"é😀");
    EXPECT_EQ(FromUtf16(u"é😀"), "é😀");
    EXPECT_EQ(FromUtf16(std::u16string{0xD83D, u'a', 0xDE00}), "\uFFFDa\uFFFD");
    EXPECT_EQ(Utf16Length("aé漢😀"), 5u);
    EXPECT_EQ(CutUtf16("é漢😀b", 3), "é漢");  // half of the pair doesn't fit
    EXPECT_EQ(CutUtf16("é漢😀b", 4), "é漢😀");
    EXPECT_EQ(CutUtf16("é漢😀b", 9), "é漢😀b");
    EXPECT_EQ(CutUtf16("é", 0), "");
}

TEST(Text, OrdinalOrderIsThatOfUtf16) {
    const std::string_view ordered[] = {"", "A", "a", "ab", "b", "é", "漢", "😀", "😁", "\uE000", "\uFFFD"};
    for (std::size_t i = 0; i < std::size(ordered); ++i)
        for (std::size_t j = 0; j < std::size(ordered); ++j) {
            const int order = CompareOrdinal(ordered[i], ordered[j]);
            EXPECT_EQ(order < 0, i < j) << ordered[i] << " " << ordered[j];
            EXPECT_EQ(order == 0, i == j) << ordered[i] << " " << ordered[j];
        }
}

TEST(Text, CasesWithoutALanguage) {
    EXPECT_EQ(ToUpper("éàß ı ω"), "ÉÀß ı Ω");  // letter by letter: lengths stay
    EXPECT_EQ(ToLower("ÉÀ İI Ω"), "éà İi ω");
    EXPECT_TRUE(EqualsIgnoreCase("Été 😀", "éTÉ 😀"));
    EXPECT_FALSE(EqualsIgnoreCase("été", "ete"));
    EXPECT_FALSE(EqualsIgnoreCase("ı", "I"));
    EXPECT_FALSE(EqualsIgnoreCase("a", "ab"));
}

TEST(Text, SearchesCompareWithoutCaseAndMarks) {
    EXPECT_EQ(Folded("ÉCOLE e\u0301cole"), "ecole ecole");
    EXPECT_EQ(Folded("İstanbul"), Folded("istanbul"));
}

TEST(Text, KindsOfLetters) {
    for (char32_t c : U"aéßλж漢عカ") EXPECT_EQ(IsLetter(c), c != 0);
    for (char32_t c : {U'1', U' ', U'😀', U'_', U'\u0301'}) EXPECT_FALSE(IsLetter(c));
    EXPECT_TRUE(IsDigit(U'7') && IsDigit(U'٣'));
    EXPECT_FALSE(IsDigit(U'½') || IsDigit(U'Ⅳ') || IsDigit(U'a'));
    EXPECT_TRUE(IsMark(U'\u0301') && !IsMark(U'´'));
    EXPECT_TRUE(IsControl(U'\n') && IsControl(U'\x7F') && IsControl(U'\x85') && !IsControl(U' '));
    EXPECT_EQ(Decompose("é漢"), "e\u0301漢");
    EXPECT_EQ(Compose("e\u0301"), "é");
}

TEST(Text, TrimsEveryWhiteSpace) {
    EXPECT_EQ(Trim(" \t\r\n\u00A0\u3000é a\u2028 "), "é a");
    EXPECT_EQ(TrimStart("  a "), "a ");
    EXPECT_EQ(TrimEnd("  a\u3000"), "  a");
    EXPECT_EQ(TrimEnd("a\x80\x80"), "a\x80\x80");
    EXPECT_TRUE(IsBlank("") && IsBlank(" \u3000\t") && !IsBlank(" a"));
    EXPECT_EQ(Trim("/a/b//", "/"), "a/b");
    EXPECT_EQ(Trim("///", "/"), "");
}

TEST(Text, SplitsJoinsReplaces) {
    EXPECT_EQ(Split("a||b", '|'), (std::vector<std::string>{"a", "", "b"}));
    EXPECT_EQ(Split("", '|'), (std::vector<std::string>{""}));
    EXPECT_EQ(Join({"a", "", "b"}, ", "), "a, , b");
    EXPECT_EQ(Join({}, ","), "");
    EXPECT_EQ(ReplaceAll("aaa", "aa", "b"), "ba");
    EXPECT_EQ(ReplaceAll("a.b.", ".", ".."), "a..b..");
    EXPECT_EQ(ReplaceAll("abc", "", "x"), "abc");
}

}  // namespace tovrik
