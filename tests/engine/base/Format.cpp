#include "engine/base/Format.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace tovrik {

TEST(Format, NumberedHoles) {
    EXPECT_EQ(Format("{1} joue {0} {{x}} {1}", 5, "Zoé"), "Zoé joue 5 {x} Zoé");
    EXPECT_EQ(Format("{0}{1}", true, false), "TrueFalse");
    EXPECT_EQ(Format("{0:0.0}", "text"), "text");
    EXPECT_EQ(Format("none"), "none");
}

TEST(Format, NumbersByPicture) {
    struct Case {
        const char* pattern;
        FormatValue value;
        const char* text;
    };
    const Case cases[] = {
        {"{0:00}", 5, "05"},
        {"{0:00}", -5, "-05"},
        {"{0:00}", 123, "123"},
        {"{0:00}", 59.6, "60"},
        {"{0:0.0}", 2, "2.0"},
        {"{0:0.0}", 0.25f, "0.3"},  // half away from zero,
        {"{0:0.0}", 0.35, "0.4"},   // on the decimal value a reader sees
        {"{0:0.0}", -0.25, "-0.3"},
        {"{0:0.0}", 9.95f, "10.0"},
        {"{0:0.0}", 99.96, "100.0"},
        {"{0:0.0}", 0.04, "0.0"},
        {"{0:0.0}", -0.04, "0.0"},
        {"{0:0}", 0.5, "1"},
        {"{0:0}", 2.5, "3"},
        {"{0:0}", 0.0, "0"},
        {"{0:0.##}", 1.0, "1"},
        {"{0:0.##}", 1.5, "1.5"},
        {"{0:0.##}", 1.255, "1.26"},
        {"{0:0.0#}", 1.0, "1.0"},
        {"{0:#.##}", 0.5, ".5"},
        {"{0:#,##0}", 1234567, "1,234,567"},
        {"{0:#,##0}", 12, "12"},
        {"{0:N0}", 1234567, "1,234,567"},
        {"{0:N0}", 999.5, "1,000"},
        {"{0:N0}", -1000, "-1,000"},
        {"{0:N1}", 1234.56f, "1,234.6"},
        {"{0:N}", 100, "100.00"},
        {"{0:F2}", 3.14159f, "3.14"},
        {"{0:F2}", 2.675, "2.68"},
        {"{0:F0}", 16777216.0f, "16777216"},
        {"{0:F1}", 0.1 + 0.2 + 0.05, "0.4"},  // 0.35000000000000003
        {"{0:F2}", 1e21, "1000000000000000000000.00"},
        {"{0:D3}", 7, "007"},
        {"{0:x8}", 0xBEEF, "0000beef"},
        {"{0:x8}", -1, "ffffffff"},
        {"{0:X}", std::uint8_t(200), "C8"},
        {"{0:0.0}", std::nan(""), "NaN"},
        {"{0:N0}", std::numeric_limits<std::int64_t>::min(), "-9,223,372,036,854,775,808"},
        {"{0}", std::numeric_limits<std::uint64_t>::max(), "18446744073709551615"},
    };
    for (const Case& c : cases) EXPECT_EQ(FormatValues(c.pattern, {&c.value, 1}), c.text) << c.pattern;
}

TEST(Format, NumbersAndFormsByTheRulesOfALanguage) {
    const NumberRules rules{",", "\u00A0", [](std::uint64_t count) { return count == 1 ? 0 : count < 5 ? 1 : 2; }};
    const struct {
        const char* pattern;
        FormatValue value;
        const char* text;
    } cases[] = {
        {"{0:N1}.", 1234.56, "1\u00A0234,6."},
        {"{0}", 1.5f, "1,5"},
        {"{0}", "1.5", "1.5"},
        {"{0:one|a few|# in all}, {0}", 1, "one, 1"},
        {"{0:one|a few|# in all}", -2, "a few"},
        {"{0:one|a few|# in all}", 1234u, "1\u00A0234 in all"},
        {"{0:one|# of them}", 1.25, "1,25 of them"},
        {"{0:one|# of them}", 9, "9 of them"},  // a form is missing
    };
    std::string text;
    for (const auto& c : cases) {
        EXPECT_TRUE(TryFormat(text, c.pattern, {&c.value, 1}, rules)) << c.pattern;
        EXPECT_EQ(text, c.text);
    }
    EXPECT_EQ(Format("{0:# day|# days}, {1:# day|# days}", 1, 1000), "1 day, 1,000 days");
    const FormatValue name("Zoé");
    EXPECT_FALSE(TryFormat(text, "{0:# day|# days}", {&name, 1}));
}

TEST(Format, PlainNumbersHaveTheDigitsOfTheirType) {
    EXPECT_EQ(ToText(0.1f), "0.1");
    EXPECT_EQ(ToText(0.1 + 0.2), "0.30000000000000004");
    EXPECT_EQ(ToText(100.0f), "100");
    EXPECT_EQ(ToText(-0.5), "-0.5");
    EXPECT_EQ(ToText(0.0001), "0.0001");
    EXPECT_EQ(ToText(0.00001), "1E-05");
    EXPECT_EQ(ToText(16777216.0f), "16777216");
    EXPECT_EQ(ToText(1.5e20), "1.5E+20");
    EXPECT_EQ(ToText(-HUGE_VAL), "-Infinity");
    for (float value = 1e-10f; value < 1e10f; value *= 1.37f) EXPECT_EQ(ParseFloat(ToText(value)), value);
}

TEST(Format, Times) {
    const DateTime moment = DateTime::FromParts({2024, 2, 29, 7, 5, 9});
    EXPECT_EQ(Format("{0:HH:mm:ss}", moment), "07:05:09");
    EXPECT_EQ(Format("{0:yyyy-MM-dd_H}", moment), "2024-02-29_7");
    EXPECT_EQ(Format("{0:dd/MM/yy}", moment), "29/02/24");
    EXPECT_EQ(ToText(moment), "2024-02-29 07:05:09");
}

TEST(Format, MisfitGivesThePatternBackAndSaysSo) {
    for (const char* pattern : {"{0} {1}", "{0", "0}", "{}", "{a}", "{-1}", "{0:q}", "{0:0 s}", "{0:F999}", "{0:F-1}",
                                "{99999999999999999999}", "{0:"}) {
        LogCapture log;
        const FormatValue five[] = {5};
        EXPECT_EQ(FormatValues(pattern, five), pattern);
        EXPECT_TRUE(log.Has(LogLevel::Warning, pattern));
    }
    LogCapture log;
    EXPECT_EQ(Format("{0:x}", 1.5), "{0:x}");
}

}  // namespace tovrik
