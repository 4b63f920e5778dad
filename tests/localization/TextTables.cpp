// The texts that ship with the game. English has them all; every other language says the same with the same holes.
#include <algorithm>
#include <gtest/gtest.h>
#include <map>
#include <regex>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Resources.h"
#include "engine/base/Text.h"
#include "localization/ArabicText.h"
#include "localization/Locales.h"
#include "localization/StringTables.h"
#include "tests/Fixtures.h"
#include "tests/Root.h"
#include "tests/Texts.h"
#include "ui/game/PlayerIntroBanner.h"

namespace tovrik {
namespace {

const Path Root = RepositoryRoot();
using Table = std::map<std::string, std::string>;

// Reads the file in the repository itself. A missing one counts as empty text, which fails to
// parse and is reported with its code; the result is then an empty table. Of a key that stands
// there twice the first value is kept and the second reported.
Table ReadTable(const std::string& code) {
    const auto text = Files::ReadText(Root / "assets" / (StringTables::PathOf(code) + ".json"));
    std::string error;
    const auto json = Json::Parse(text.value_or(""), &error);
    EXPECT_TRUE(json) << code << ": " << error;
    Table table;
    for (const auto& [key, value] : json ? json->fields : Json().fields) {
        EXPECT_EQ(value.kind, Json::Kind::Text) << code << ": " << key;
        EXPECT_TRUE(table.emplace(key, value.text).second) << code << ": " << key << " stands there twice";
    }
    return table;
}

// What the pattern's first group holds, wherever it fits.
std::set<std::string> Find(const std::regex& pattern, const std::string& text) {
    // A set forgets order and repetition, so a translation may move a hole or use it twice: "{0}
    // of {1}" and "{1}: {0}, {0}" both give 0 and 1.
    return {std::sregex_token_iterator(text.begin(), text.end(), pattern, 1), std::sregex_token_iterator()};
}

TEST(TextTables, SayTheSameInEveryLanguage) {
    const Table english = ReadTable("en");
    // Ten values fill the holes 0 to 9. A text with a higher number would be reported as broken.
    const std::vector<FormatValue> values(10, FormatValue(1));
    // Takes the number of a hole that shows its value: "{0}", "{0:0.0}" and "{0:# day|# days}"
    // count, "{0:day|days}" doesn't. Languages may differ in the latter, since not each of them
    // changes a word with the number.
    const std::regex hole(R"(\{(\d+)(?=\}|:[^|}]*\}|:[^}]*#))");  // but not one that only chooses a word
    for (const Locale& locale : Locales::Available()) {
        const Table table = ReadTable(locale.code);
        for (const auto& [key, text] : table) {
            const std::string where = Format("{0}: {1} = {2}", locale.code, key, text);
            const auto original = english.find(key);
            if (original == english.end()) {
                ADD_FAILURE() << where << " is unknown in English";
                continue;
            }
            EXPECT_FALSE(IsBlank(text)) << where;
            EXPECT_EQ(Find(hole, text), Find(hole, original->second)) << where;
            std::string filled;
            // Comparing the holes isn't enough, as the pattern passes over what it can't read.
            // Filling the text also finds malformed ones.
            EXPECT_TRUE(TryFormat(filled, text, values)) << where << " has a broken hole";
        }
    }
}

// "{0:# day|# days}" is enough for English; Polish has three forms, and Arabic five.
TEST(TextTables, HoldAllFormsThatNumbersAskFor) {
    // Captures what stands between the colon and the closing brace if it has at least one bar: "#
    // day|# days" from "{0:# day|# days}".
    const std::regex counted(R"(\{\d+:([^}]*\|[^}]*)\})");
    for (const Locale& locale : Locales::Available()) {
        int last = 0;
        // Forms are numbered from 0, so the highest one equals the number of bars between them: 1
        // for two forms, 4 for Arabic's five. A language with a single form gets 0, and then a bar
        // in its texts is an error.
        for (std::uint64_t count = 0; count <= 200; ++count) last = std::max(last, locale.numbers.form(count));
        for (const auto& [key, text] : ReadTable(locale.code)) {
            const std::string where = Format("{0}: {1} = {2}", locale.code, key, text);
            for (const std::string& forms : Find(counted, text))
                EXPECT_EQ(std::ranges::count(forms, '|'), last) << where;
            // A bar left over after the counted holes are taken out belongs to a hole that the
            // pattern didn't recognise, and its forms would have gone unchecked.
            EXPECT_EQ(std::regex_replace(text, counted, "").find('|'), std::string::npos) << where;
        }
    }
}

// "8 bit" in Arabic would read from the left. Where a hole comes first, filling it sees to that.
TEST(TextTables, BeginInTheDirectionOfTheirLanguage) {
    // Directed gives a text back unchanged when it needs no mark for its direction, so equality is
    // the whole check.
    for (const Locale& locale : Locales::Available())
        for (const auto& [key, text] : ReadTable(locale.code))
            if (!text.starts_with('{')) EXPECT_EQ(ArabicText::Directed(text, locale.isRightToLeft), text) << key;
}

struct ShownTexts : CleanProcess {};

TEST_F(ShownTexts, AgreeWithTheirNumbers) {
    const struct {
        const char *language, *key;
        std::vector<std::pair<int, const char*>> shown;
    } cases[] = {
        {"en", "lobby.soundCount", {{0, "0 sounds"}, {1, "1 sound"}, {21, "21 sounds"}, {1000, "1,000 sounds"}}},
        {"fr", "lobby.soundCount", {{0, "0 son"}, {1, "1 son"}, {2, "2 sons"}, {1000, "1\u00A0000 sons"}}},
        {"de", "friends.playedDays", {{1, "Vor 1 Tag zusammen gespielt"}, {2, "Vor 2 Tagen zusammen gespielt"}}},
        {"es", "versus.draw", {{1, "¡Empate! 1 punto cada uno"}, {1000, "¡Empate! 1.000 puntos cada uno"}}},
        {"pl",
         "lobby.soundCount",
         {{0, "0 dźwięków"},
          {1, "1 dźwięk"},
          {2, "2 dźwięki"},
          {5, "5 dźwięków"},
          {12, "12 dźwięków"},
          {21, "21 dźwięków"},
          {22, "22 dźwięki"},
          {112, "112 dźwięków"},
          {1000, "1\u00A0000 dźwięków"}}},
        {"ar",
         "lobby.soundCount",
         {{0, "\u061C0 صوت"},
          {1, "صوت واحد"},
          {2, "صوتان"},
          {3, "\u061C3 أصوات"},
          {10, "\u061C10 أصوات"},
          {11, "\u061C11 صوتًا"},
          {99, "\u061C99 صوتًا"},
          {100, "\u061C100 صوت"},
          {102, "\u061C102 صوت"},
          {103, "\u061C103 أصوات"},
          {1000, "\u061C1,000 صوت"}}},
        {"ja", "lobby.soundCount", {{1, "音1個"}, {1000, "音1,000個"}}},
    };
    for (const auto& c : cases) {
        // Format uses the language being shown, so it has to be set before the numbers are tried.
        ShowTextsIn(c.language);
        for (const auto& [number, text] : c.shown) EXPECT_EQ(Localized::Format(c.key, number), text);
    }
}

TEST_F(ShownTexts, HaveTheMarksOfTheirLanguage) {
    const struct {
        const char *language, *amount, *seconds, *names;
    } cases[] = {{"en", "1.2k", "3.5 s", "Anna, Zoé"},
                 {"de", "1,2k", "3,5 s", "Anna, Zoé"},
                 {"pl", "1,2k", "3,5 s", "Anna, Zoé"},
                 {"ar", "1.2k", "3.5 s", "Anna، Zoé"},
                 {"ja", "1.2k", "3.5 s", "Anna、Zoé"}};
    for (const auto& c : cases) {
        ShowTextsIn(c.language);
        // 1234 is shortened to one decimal, 1.2k, and its decimal mark comes from the language, as
        // in the seconds below. The separator of names is a matter of its own: Arabic has the
        // point in numbers but its own comma in lists.
        EXPECT_EQ(PlayerIntroBanner::Compact(1234), c.amount);
        EXPECT_EQ(Localized::Number("{0:0.0} s", 3.5), c.seconds);
        EXPECT_EQ(Localized::List({"Anna", "Zoé"}), c.names);
    }
}

// A language that Locales.cpp doesn't name is offered to nobody.
TEST(TextTables, BelongToALanguageOfTheGame) {
    for (const std::string& path : Resources::All(StringTables::Folder, {".json"})) {
        // The code is what follows the last slash. Without a slash, npos + 1 is 0 and the whole
        // path is taken.
        const std::string code = path.substr(path.rfind('/') + 1);
        EXPECT_TRUE(Locales::Find(code)) << code << " is missing in Locales.cpp";
    }
}

// Players would read the key.
TEST(TextTables, LackNothing) {
    const Table english = ReadTable("en");
    for (const Locale& locale : Locales::Available()) {
        const Table table = ReadTable(locale.code);
        // This is the other direction of SayTheSameInEveryLanguage, which goes through each
        // language's own keys and so can't notice one that isn't there.
        for (const auto& [key, text] : english) EXPECT_TRUE(table.contains(key)) << locale.code << " lacks " << key;
    }
}

// Words with points between them are a text's key: "lobby.ready". Others name a setting, a file or a host.
TEST(TextTables, HaveAllTextsThatCodeAndCataloguesName) {
    const Table english = ReadTable("en");
    std::set<std::string> groups;
    // The group is the part before the first point, "lobby" for "lobby.ready". A key without a
    // point is its own group.
    for (const auto& [key, text] : english) groups.insert(key.substr(0, key.find('.')));
    // Matches a quoted name with at least one point that doesn't begin with "tovrik.". The first
    // group is the whole name, the second its first word. Names that end like a file or a host are
    // sorted out by the other pattern.
    const std::regex literal(R"re("(?!tovrik\.)(([a-z][A-Za-z]*)\.[A-Za-z0-9.]*[A-Za-z0-9])")re"),
        other("\\.(json|txt|localhost)$");
    const auto check = [&](const Path& file, bool isCode) {
        const std::string text = Files::ReadText(file).value_or("");
        for (std::sregex_iterator match(text.begin(), text.end(), literal), end; match != end; ++match) {
            const std::string key = match->str(1);
            // In code each such literal has to be a key. Catalogues also hold other dotted names,
            // so there only those count whose first word is a group of the English table.
            if (!std::regex_search(key, other) && (isCode || groups.contains(match->str(2))))
                EXPECT_TRUE(english.contains(key) || english.contains(key + ".label"))  // the wheel's have several each
                    << file.filename() << " names " << key;
        }
    };
    for (const Path& file : Files::List(Root / "assets"))
        if (file.filename() != "Deployment.json") check(file, false);
    // Sources are searched through all folders below src, so a new literal with points in it is
    // checked wherever it is put.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(Root / "src"))
        if (entry.is_regular_file()) check(entry.path(), true);
}

}  // namespace
}  // namespace tovrik
