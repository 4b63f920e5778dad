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
    EXPECT_EQ(ParseDouble("-1.5e3"), -1500);
    for (const char* text : {"1,5", "nan", "inf", "1e999", "1.5f", "."}) EXPECT_FALSE(ParseDouble(text)) << text;
}

TEST(SeededRandom, DrawsAreTheSameEverywhere) {
    SeededRandom zero(0);
    for (int draw : {1559595546, 1755192844, 1649316166, 1198642031, 442452829}) EXPECT_EQ(zero.Next(), draw);
    SeededRandom answer(42);
    for (int draw : {66, 14, 12, 52, 16}) EXPECT_EQ(answer.Next(100), draw);
    // Seeds beyond the generator's own constant wrap around in 32 bits.
    SeededRandom large(1'000'000'000), negative(-1'000'000'000);
    for (int draw : {1965755388, 874852998, 527432995, 308392674}) {
        EXPECT_EQ(large.Next(), draw);
        EXPECT_EQ(negative.Next(), draw);
    }
    SeededRandom least(std::numeric_limits<int>::min()), most(std::numeric_limits<int>::max());
    EXPECT_EQ(least.Next(), most.Next());
}

TEST(SeededRandom, StaysInRange) {
    constexpr int least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
    for (int seed : {0, 7, 161803398, 161803399, 2000000000, least}) {
        SeededRandom random(seed);
        for (int i = 0; i < 5'000; ++i) {
            const int draw = random.Next(-3, 4);
            EXPECT_TRUE(draw >= -3 && draw < 4);
            EXPECT_LT(random.Next(least, most), most);
            const double part = random.NextDouble();
            EXPECT_TRUE(part >= 0 && part < 1);
        }
        EXPECT_EQ(random.Next(0), 0);
        EXPECT_EQ(random.Next(5, 5), 5);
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
