#include <gtest/gtest.h>

#include "gameplay/DeterministicDraw.h"
#include "gameplay/DevPlayerNames.h"

namespace tovrik {

TEST(DeterministicDraw, GivesTheFiguresThatEveryDeviceComputes) {
    EXPECT_EQ(DeterministicDraw::Chance(0, 0, 0), 0);
    EXPECT_FLOAT_EQ(DeterministicDraw::Chance(1, 2, 3), 0.01219F);
    EXPECT_FLOAT_EQ(DeterministicDraw::Chance(-1, 0, 0), 0.6312F);
    EXPECT_EQ(DeterministicDraw::Index(12345, 20306, 31, 2), 0);
    EXPECT_EQ(DeterministicDraw::Index(7, 7, 7, 1), 0);
    EXPECT_EQ(DeterministicDraw::Index(7, 7, 7, 0), -1);
}

TEST(StableHash, CountsUtf16Units) {
    EXPECT_EQ(StableHash::Of(""), 0);
    EXPECT_EQ(StableHash::Of("a"), -468965076);
    EXPECT_EQ(StableHash::Of("abc"), 440920331);
    EXPECT_EQ(StableHash::Of("\u20AC"), -1455543221);
}

TEST(DevPlayerNames, GoOnForever) {
    EXPECT_EQ(DevPlayerNames::At(0), "Bibou");
    EXPECT_EQ(DevPlayerNames::At(10), "Bibou");
    EXPECT_EQ(DevPlayerNames::At(-1), "Zbeul");
    EXPECT_TRUE(DevPlayerNames::IsSimulated("dev-host"));
    EXPECT_FALSE(DevPlayerNames::IsSimulated("Dev-host"));
}

}  // namespace tovrik
