#include "localization/ArabicText.h"

#include <algorithm>
#include <chrono>
#include <future>
#include <gtest/gtest.h>

#include "engine/base/Text.h"

namespace tovrik {
namespace {

std::string Drawn(const std::string& text, bool isRichText = true) {
    bool isRightToLeft = false;
    return ArabicText::Process(text, isRichText, isRightToLeft);
}

TEST(ArabicText, LettersTakeTheFormsInWhichTheyJoin) {
    const struct {
        const char *what, *text, *expected;
    } cases[] = {
        {"beh alone", "\u0628", "\uFE8F"},
        {"two behs", "\u0628\u0628", "\uFE91\uFE90"},
        {"three behs", "\u0628\u0628\u0628", "\uFE91\uFE92\uFE90"},
        {"nothing joins after an alef", "\u0628\u0627\u0628", "\uFE91\uFE8E\uFE8F"},
        {"a hamza joins nothing", "\u0628\u0621\u0628", "\uFE8F\uFE80\uFE8F"},
        {"a tatweel joins on both sides", "\u0628\u0640\u0628", "\uFE91\u0640\uFE90"},
        // An invisible letter keeps the alef's place.
        {"lam and alef", "\u0644\u0627", "\uFEFB\u061C"},
        {"joined lam and alef", "\u0628\u0644\u0627", "\uFE91\uFEFC\u061C"},
        {"lam and alef with madda", "\u0644\u0622", "\uFEF5\u061C"},
        {"a mark between lam and alef stays", "\u0644\u064E\u0627\u0628", "\uFEFB\u064E\u061C\uFE8F"},
        {"lam and alef wasla", "\u0644\u0671", "\uFEDF\uFB51"},
        {"a fatha doesn't part letters", "\u0628\u064E\u0628", "\uFE91\u064E\uFE90"},
        {"a mark of rich text does", "\u0628<b>\u0628</b>", "\uFE8F<b>\uFE8F</b>"},
        {"Farsi yeh", "\u06CC\u06CC", "\uFBFE\uFBFD"},
        {"alef maksura", "\u0649\u0649\u0649", "\uFBE8\uFBE9\uFEF0"},
        {"the last letters of the alphabet", "\u0648\u064A\u064A", "\uFEED\uFEF3\uFEF2"},
    };
    for (const auto& c : cases) EXPECT_EQ(Drawn(c.text), c.expected) << c.what;
}

// While texts are shown, a worker gathers the letters of all others.
TEST(ArabicText, IsReadyForSeveralThreads) {
    const std::string beh = "\u0628", name = beh + " <b>" + beh + "\u0644\u0627</b>", drawn = Drawn(name);
    auto worker = std::async(std::launch::async, [&] {
        int failures = 0;
        for (int i = 0; i < 200'000; ++i) failures += Drawn(name) != drawn;
        return failures;
    });
    int failures = 0;
    while (worker.wait_for(std::chrono::seconds(0)) != std::future_status::ready) failures += Drawn(beh) != "\uFE8F";
    EXPECT_EQ(failures + worker.get(), 0);
}

// For tests of order, capitals stand for right-to-left letters, which are Hebrew ones: those don't join.
constexpr char32_t Alef = 0x05D0;

std::string FromCapitals(std::string_view text) {
    std::u32string letters = ToLetters(text);
    for (char32_t& c : letters)
        if (c >= 'A' && c <= 'Z') c = Alef + (c - 'A');
    return ToUtf8(letters);
}

// What a reader sees, from left to right.
std::string Seen(std::string_view capitals, bool& isRightToLeft) {
    const std::u32string letters = ToLetters(ArabicText::Process(FromCapitals(capitals), false, isRightToLeft));
    std::vector<LineLetter> line;
    for (const char32_t c : letters) line.push_back({.code = c, .letter = line.size()});
    ArabicText::Order(line, isRightToLeft);
    if (isRightToLeft) std::ranges::reverse(line);
    std::u32string seen;
    for (const LineLetter& letter : line) {
        const bool isCapital = letter.code >= Alef && letter.code <= Alef + 25;
        seen += isCapital ? 'A' + (letter.code - Alef) : letter.code;
        if (isCapital || (letter.code >= 'a' && letter.code <= 'z')) EXPECT_EQ(letter.isRightToLeft, isCapital);
    }
    return ToUtf8(seen);
}

TEST(ArabicText, BothDirectionsReadWellTogether) {
    const struct {
        const char *text, *seen;
        bool isRightToLeft;
    } cases[] = {
        {"hello (you) 25%", "hello (you) 25%", false},
        {"ABC", "CBA", true},
        {"...", "...", false},
        {"ABC hello, world! DEF", "FED !hello, world CBA", true},
        {"ABC 25% DEF", "FED 25% CBA", true},
        {"ABC (DEF) [G]", "[G] (FED) CBA", true},
        {"ABC «D»", "«D» CBA", true},
        {"ABC hi \U0001F600 you", "hi \U0001F600 you CBA", true},
        {"\U0001F600 ABC", "CBA \U0001F600", true},

        {"hi ABC DEF you", "hi FED CBA you", false},
        {"hi ABC (DEF) G", "hi G (FED) CBA", false},
        {"hi (ABC).", "hi (CBA).", false},
        {"hi ABC (DEF) you", "hi (FED) CBA you", false},
        {"ABC hi (you) DEF", "FED hi (you) CBA", true},
        {"hi ABC 1,234.5 D", "hi D 1,234.5 CBA", false},
        {"hi ABC 12:30 D", "hi D 12:30 CBA", false},
        {"hi ABC 25. D", "hi D .25 CBA", false},
        {"hi ABC \U0001F600 D", "hi D \U0001F600 CBA", false},
        {"25 ABC", "25 CBA", false},

        // Arabic digits read from left to right, too.
        {"ABC \u0662\u0665", "\u0662\u0665 CBA", true},
        {"\u0661\u066B\u0665 ABC \u06F2\u06F5 hi", "hi \u06F2\u06F5 CBA \u0661\u066B\u0665", true},
        {"hi ABC \u0662\u0665 D", "hi D \u0662\u0665 CBA", false},
    };
    for (const auto& c : cases) {
        bool isRightToLeft = !c.isRightToLeft;
        EXPECT_EQ(Seen(c.text, isRightToLeft), c.seen) << c.text;
        EXPECT_EQ(isRightToLeft, c.isRightToLeft) << c.text;
    }
}

TEST(ArabicText, TheLanguageDecidesTheDirectionThoughANameComesFirst) {
    const struct {
        const char* text;
        bool isRightToLeft;
        const char* seen;
    } cases[] = {
        {"ABC is here!", false, "\u200ECBA is here!"},
        {"“ABC” is here!", false, "\u200E“CBA” is here!"},
        {"ABC: 25%", false, "25% :CBA"},  // no words but the name
        {"is ABC here?", false, "is CBA here?"},
        {"anna ABC!", true, "!CBA anna\u061C"},
        {"25 ABC", true, "CBA 25\u061C"},
        {"25 anna", true, "25 anna"},
        {"ABC anna", true, "anna CBA"},
    };
    for (const auto& c : cases) {
        bool isRightToLeft = false;
        EXPECT_EQ(Seen(ArabicText::Directed(FromCapitals(c.text), c.isRightToLeft), isRightToLeft), c.seen) << c.text;
    }
}

TEST(ArabicText, NamesKeepWhatStandsAtTheirEnds) {
    const struct {
        const char *before, *name, *after;
        bool isRightToLeft;
        const char* seen;
    } cases[] = {
        {"ABC ", "anna", "! DEF", true, "FED !anna CBA"},
        {"ABC ", "anna the lou…", " DEF", true, "FED \u200Eanna the lou…\u200E CBA"},
        {"ABC ", "<3 anna", ".", true, ".\u200E<3 anna\u200E CBA"},
        {"ABC ", "DEF!", " GHI", true, "IHG !FED CBA"},
        {"ABC ", "https://anna.example/", "", true, "/https://anna.example CBA"},  // a copied address must work
        {"hi ", "ABC!", " you", false, "hi \u061C!CBA\u061C you"},
        {"hi ", "anna!", " you", false, "hi anna! you"},
    };
    for (const auto& c : cases) {
        const std::string name = FromCapitals(c.name);
        const std::string line = c.before + ArabicText::Embedded(name, c.isRightToLeft).value_or(name) + c.after;
        bool isRightToLeft = false;
        EXPECT_EQ(Seen(line, isRightToLeft), c.seen) << c.name;
    }
}

TEST(ArabicText, MarksOfRichTextStayWholeAndInPlace) {
    const auto drawn = [](std::string_view text, bool isRichText) { return Drawn(FromCapitals(text), isRichText); };
    EXPECT_EQ(drawn("A<b>B</b><#FF0000>hi", true), FromCapitals("A<b>B</b><#FF0000>hi"));
    EXPECT_EQ(drawn("\u0628<b>\u0628", false), "\uFE8F<b>\uFE8F");
    // No marks: a heart, a comparison, an unfinished one.
    for (const char* text : {"A <3 B>", "A < B>", "A <> B", "A <B"}) EXPECT_EQ(drawn(text, true), drawn(text, false));
}

}  // namespace
}  // namespace tovrik
