// The texts that ship with the game. English has them all; every other language says the same with the same holes.
#include <gtest/gtest.h>
#include <map>
#include <regex>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "localization/Locales.h"
#include "localization/StringTables.h"
#include "tests/Root.h"

namespace tovrik {
namespace {

const Path Root = RepositoryRoot();
using Table = std::map<std::string, std::string>;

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

std::set<std::string> Holes(const std::string& text) {
    static const std::regex hole(R"(\{\d+[^}]*\})");
    return {std::sregex_token_iterator(text.begin(), text.end(), hole), std::sregex_token_iterator()};
}

TEST(TextTables, SayTheSameInEveryLanguage) {
    const Table english = ReadTable("en");
    const std::vector<FormatValue> values(10, FormatValue(1));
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
            EXPECT_EQ(Holes(text), Holes(original->second)) << where;
            std::string filled;
            EXPECT_TRUE(TryFormat(filled, text, values)) << where << " has a broken hole";
        }
    }
}

// Players would read the key.
TEST(TextTables, LackNothing) {
    const Table english = ReadTable("en");
    for (const Locale& locale : Locales::Available()) {
        const Table table = ReadTable(locale.code);
        for (const auto& [key, text] : english) EXPECT_TRUE(table.contains(key)) << locale.code << " lacks " << key;
    }
}

// A literal that begins like a group of texts is a key: "lobby.ready", but not "settings.json".
TEST(TextTables, HaveAllTextsThatTheCodeNames) {
    const Table english = ReadTable("en");
    std::set<std::string> groups;
    for (const auto& [key, text] : english) groups.insert(key.substr(0, key.find('.')));
    const std::regex literal(R"re("(([a-z][A-Za-z]*)\.[A-Za-z0-9.]*[A-Za-z0-9])")re");
    for (const auto& entry : std::filesystem::recursive_directory_iterator(Root / "src")) {
        if (!entry.is_regular_file()) continue;
        const std::string code = Files::ReadText(entry.path()).value_or("");
        for (std::sregex_iterator match(code.begin(), code.end(), literal), end; match != end; ++match) {
            const std::string key = match->str(1);
            if (groups.contains(match->str(2)) && !key.ends_with(".json"))
                EXPECT_TRUE(english.contains(key)) << entry.path().filename() << " names " << key;
        }
    }
}

}  // namespace
}  // namespace tovrik
