#include "engine/base/Numbers.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

#include "engine/base/SeededRandom.h"

namespace tovrik {

TEST(Numbers, HalfGoesToEven) {
    EXPECT_EQ(RoundToInt(0.5), 0);
    EXPECT_EQ(RoundToInt(1.5f), 2);
    EXPECT_EQ(RoundToInt(2.5f), 2);
    EXPECT_EQ(RoundToInt(-2.5), -2);
    EXPECT_EQ(RoundHalfEven(2.5000001), 3);
}

TEST(Numbers, ConversionsSaturate) {
    constexpr int least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
    EXPECT_EQ(ToInt32(-1.9), -1);
    EXPECT_EQ(ToInt32(2147483647.9), most);
    EXPECT_EQ(ToInt32(1e300), most);
    EXPECT_EQ(ToInt32(-HUGE_VAL), least);
    EXPECT_EQ(ToInt32(std::nan("")), 0);
    EXPECT_EQ(ToInt64(9.3e18), std::numeric_limits<std::int64_t>::max());
    EXPECT_EQ(ToInt64(-9.3e18), std::numeric_limits<std::int64_t>::min());
    EXPECT_EQ(RoundToInt(1e20f), most);
}

TEST(Numbers, WholeTextMustBeANumber) {
    EXPECT_EQ(ParseInt32(" +12\n"), 12);
    EXPECT_EQ(ParseInt32("-2147483648"), std::numeric_limits<int>::min());
    for (const char* text : {"", " ", "12a", "1.0", "2147483648", "+-1", "0x10", "1 2", "--1"})
        EXPECT_FALSE(ParseInt32(text)) << text;
    EXPECT_EQ(ParseInt64("9223372036854775807"), std::numeric_limits<std::int64_t>::max());
    EXPECT_EQ(ParseUInt64("18446744073709551615"), std::numeric_limits<std::uint64_t>::max());
    EXPECT_FALSE(ParseUInt64("-1"));
    EXPECT_EQ(ParseFloat("0.1"), 0.1f);
    EXPECT_EQ(ParseFloat("-1.5e3"), -1500);
    for (const char* text : {"1,5", "nan", "inf", "1e999", "1.5f", "."}) EXPECT_FALSE(ParseFloat(text)) << text;
}

TEST(SeededRandom, DrawsAreTheSameEverywhere) {
    struct {
        std::int64_t seed;
        int draws[6];
    } cases[] = {
        {0, {533923, 323008, 401103, 459259, 390269, 919028}},
        {42, {634670, 791644, 941623, 894891, 435112, 846471}},
        {-42, {634670, 791644, 941623, 894891, 435112, 846471}},
        {2'000'000'000, {693296, 219049, 854312, 205355, 196987, 629137}},
        {std::numeric_limits<int>::min(), {629095, 170237, 435706, 760544, 820741, 600300}},
    };
    for (const auto& c : cases) {
        SeededRandom random(c.seed);
        for (int draw : c.draws) EXPECT_EQ(random.Next(1'000'000), draw) << c.seed;
    }
}

TEST(SeededRandom, StaysInRange) {
    SeededRandom random(161'803'398);
    for (int i = 0; i < 5'000; ++i) {
        const int draw = random.Next(3), large = random.Next(std::numeric_limits<int>::max());
        EXPECT_TRUE(draw >= 0 && draw < 3 && large >= 0 && large < std::numeric_limits<int>::max());
        EXPECT_EQ(random.Next(0), 0);
    }
}

TEST(Chance, StaysInRangeAndCanBeSeeded) {
    Chance::Seed(3);
    const float first = Chance::Value();
    Chance::Seed(3);
    EXPECT_EQ(Chance::Value(), first);
    bool seen[3] = {};
    for (int i = 0; i < 1'000; ++i) {
        seen[Chance::Range(0, 3)] = true;
        const float value = Chance::Range(-2.0f, 2.0f);
        EXPECT_TRUE(value >= -2 && value <= 2);
    }
    EXPECT_TRUE(seen[0] && seen[1] && seen[2]);
    EXPECT_EQ(Chance::Range(5, 5), 5);
}

}  // namespace tovrik
