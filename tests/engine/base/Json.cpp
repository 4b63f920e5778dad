#include "engine/base/Json.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

namespace tovrik {

namespace {

struct Clip {
    std::string name = "none";
    float volume = 1;
    template <class F> void Fields(F& f) {
        f("name", name);
        f("volume", volume);
    }
};

struct Pack {
    std::string id = "default";
    int size = 7;
    std::int64_t ticks = 0;
    bool isNew = true;
    std::vector<Clip> clips;
    std::optional<std::vector<int>> order;
    template <class F> void Fields(F& f) {
        f("id", id);
        f("size", size);
        f("ticks", ticks);
        f("isNew", isNew);
        f("clips", clips);
        f("order", order);
    }
};

}  // namespace

TEST(Json, RecordsComeBackAsTheyWere) {
    Pack pack{.id = "a\"\\\n\x01é😀/", .size = -3, .ticks = 638'000'000'000'000'000, .clips = {{"x", 0.1f}, {}}};
    pack.order.emplace();
    const std::string text = ToJsonText(pack);
    EXPECT_EQ(text, R"({
    "id": "a\"\\\n\u0001é😀/",
    "size": -3,
    "ticks": 638000000000000000,
    "isNew": true,
    "clips": [
        {
            "name": "x",
            "volume": 0.1
        },
        {
            "name": "none",
            "volume": 1.0
        }
    ],
    "order": []
})");
    for (bool isPretty : {true, false}) {
        const auto back = FromJsonText<Pack>(ToJsonText(pack, isPretty));
        ASSERT_TRUE(back);
        EXPECT_EQ(ToJsonText(*back), text);
    }
    EXPECT_EQ(ToJsonText(Clip{}, false), R"({"name":"none","volume":1.0})");
}

TEST(Json, MisfitsKeepTheirDefaults) {
    const auto pack = FromJsonText<Pack>(
        "\uFEFF"
        R"( {"id": null, "size": 2.5, "ticks": "5", "isNew": 0, "ID": "no",
        "extra": [1, {"deep": null}], "clips": [{"name": 5, "volume": 2}, 7]} )");
    ASSERT_TRUE(pack);
    EXPECT_EQ(pack->id, "default");
    EXPECT_EQ(pack->size, 7);
    EXPECT_EQ(pack->ticks, 0);
    EXPECT_TRUE(pack->isNew);
    EXPECT_FALSE(pack->order);
    ASSERT_EQ(pack->clips.size(), 2u);
    EXPECT_EQ(pack->clips[0].name, "none");
    EXPECT_EQ(pack->clips[0].volume, 2);
    EXPECT_FALSE(FromJsonText<Pack>("[]"));
}

TEST(Json, NumbersAtTheirEnds) {
    auto read = [](const char* text, auto value) {
        const auto json = Json::Parse(text);
        return json && ReadJson(*json, value) ? std::optional(value) : std::nullopt;
    };
    EXPECT_EQ(read("2147483647", 0), 2147483647);
    EXPECT_FALSE(read("2147483648", 0));
    EXPECT_EQ(read("3.0", 0), 3);
    EXPECT_FALSE(read("-1e300", 0));
    EXPECT_EQ(read("-9223372036854775808", std::int64_t()), std::numeric_limits<std::int64_t>::min());
    EXPECT_FALSE(read("9223372036854775808", std::int64_t()));
    EXPECT_EQ(read("9223372036854775808", 0.0), 9223372036854775808.0);
    EXPECT_FALSE(read("1e300", 0.0f));
    EXPECT_FALSE(read("1e999", 0.0));
    EXPECT_EQ(Json(std::nan("")).Write(), "null");
    EXPECT_EQ(Json(1e30).Write(), "1e+30");
    for (float value = 1e-30f; value < 1e30f; value *= 3.7f) EXPECT_EQ(read(Json(value).Write().c_str(), 0.0f), value);
}

TEST(Json, EscapesAndBrokenLetters) {
    auto text = [](std::string_view source) {
        const auto json = Json::Parse(source);
        return json ? json->text : "refused";
    };
    EXPECT_EQ(text(R"("\u00e9\ud83d\ude00\/\b\f\n\r\t")"), "é😀/\b\f\n\r\t");
    EXPECT_EQ(text(R"("\ud83d")"), "\uFFFD");
    EXPECT_EQ(text(R"("\ud83d\u0041")"), "\uFFFDA");
    EXPECT_EQ(text("\"\xFF\""), "\uFFFD");
    EXPECT_EQ(text(R"("a\u0000b")"), std::string("a\0b", 3));
}

TEST(Json, FaultsGiveAPlaceAndNeverTheText) {
    struct Case {
        const char* text;
        const char* fault;
    };
    const Case cases[] = {
        {"", "unexpected end at line 1, column 1"},
        {"{\n  \"a\": secret}", "value expected at line 2, column 8"},
        {"{\"a\" 1}", "colon expected at line 1, column 6"},
        {"{\"a\": 1,}", "field name expected at line 1, column 9"},
        {"{\"a\": 1", "comma or closing brace expected at line 1, column 8"},
        {"[1 2]", "comma or closing bracket expected at line 1, column 4"},
        {"[1,]", "value expected at line 1, column 4"},
        {"\"abc", "text without an end at line 1, column 5"},
        {"\"a\nb\"", "control character in a text at line 1, column 3"},
        {"\"\\x\"", "unknown escape at line 1, column 3"},
        {"\"\\u12\"", "unknown escape at line 1, column 3"},
        {"\"\\ud83d\\u12", "unknown escape at line 1, column 9"},
        {"\"\\", "unknown escape at line 1, column 3"},
        {"tru", "unknown word at line 1, column 1"},
        {"01", "number with a leading zero at line 1, column 3"},
        {"1.", "digit expected at line 1, column 3"},
        {"1e+", "digit expected at line 1, column 4"},
        {"-", "unexpected end at line 1, column 2"},
        {"{} x", "text after the end at line 1, column 4"},
    };
    for (const Case& c : cases) {
        std::string fault;
        EXPECT_FALSE(Json::Parse(c.text, &fault)) << c.text;
        EXPECT_EQ(fault, c.fault) << c.text;
    }
}

TEST(Json, HostileTextEndsEarly) {
    for (const std::string& part : {std::string("["), std::string("{\"a\":")}) {
        std::string deep;
        for (int i = 0; i < 100'000; ++i) deep += part;
        std::string fault;
        EXPECT_FALSE(Json::Parse(deep, &fault));
        EXPECT_TRUE(fault.starts_with("nesting too deep")) << fault;
    }
    std::string wide = "[0";
    for (int i = 0; i < 1'000'000; ++i) wide += ",0";
    EXPECT_FALSE(Json::Parse(wide + "]"));
    // Every beginning of a sound text is refused or read, and never read past.
    const std::string sound = R"({"a":[1,-2.5e3,"\u00e9\ud83d\ude00",true,null],"b":{}})";
    for (std::size_t length = 0; length < sound.size(); ++length)
        EXPECT_FALSE(Json::Parse(std::string(sound, 0, length))) << length;
}

TEST(Json, TheLastOfEqualNamesCounts) { EXPECT_EQ(Json::Parse(R"({"a":1,"a":2})")->Find("a")->integer, 2); }

}  // namespace tovrik
