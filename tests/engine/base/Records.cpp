// Hashes, binary records and moments: what files and peers read.
#include <gtest/gtest.h>

#include "engine/base/Binary.h"
#include "engine/base/DateTime.h"
#include "engine/base/Hash.h"

namespace tovrik {

TEST(Hash, KnownValues) {
    EXPECT_EQ(Fnv1a(""), 2166136261u);
    EXPECT_EQ(Fnv1a("foobar"), 0xBF9CF968u);
    EXPECT_EQ(Fnv1a("é"), (2166136261u ^ 0xE9u) * 16777619u);  // one unit, not two bytes
    EXPECT_EQ(Sha1Hex("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(Sha1Hex(""), "da39a3ee5e6b4b0d3255bfef95601890afd80709");
}

TEST(Binary, LittleEndianAndBack) {
    BinaryWriter writer;
    writer.Bool(true);
    writer.Int16(-2);
    writer.Int32(0x01020304);
    writer.Int64(-5'000'000'000);
    writer.Float(1.5f);
    const std::string text = "é" + std::string(200, 'x');
    writer.Text(text);
    writer.Bytes(std::vector<std::uint8_t>{9, 8});
    const auto bytes = writer.Take();
    const std::vector<std::uint8_t> start = {1, 0xFE, 0xFF, 4, 3, 2, 1};
    EXPECT_TRUE(std::equal(start.begin(), start.end(), bytes.begin()));
    EXPECT_EQ(bytes[19], 0x80 | (202 & 0x7F));
    EXPECT_EQ(bytes[20], 1);

    BinaryReader reader(bytes);
    EXPECT_TRUE(reader.Bool());
    EXPECT_EQ(reader.Int16(), -2);
    EXPECT_EQ(reader.Int32(), 0x01020304);
    EXPECT_EQ(reader.Int64(), -5'000'000'000);
    EXPECT_EQ(reader.Float(), 1.5f);
    EXPECT_EQ(reader.Text(), text);
    EXPECT_EQ(reader.Bytes(2)[1], 8);
    EXPECT_EQ(reader.Left(), 0u);
    EXPECT_FALSE(reader.HasFailed());
    EXPECT_EQ(reader.Byte(), 0);
    EXPECT_TRUE(reader.HasFailed());
}

TEST(Binary, NeverLeavesItsBytes) {
    const std::vector<std::uint8_t> broken[] = {
        {5, 'a', 'b'},                              // shorter than it says
        {0xFF, 0xFF, 0xFF, 0xFF, 0x0F, 'a'},        // 4 GB
        {0x80, 0x80, 0x80, 0x80, 0x80, 0x00, 'a'},  // a length without an end
        {0x80},
    };
    for (const auto& bytes : broken) {
        BinaryReader reader(bytes);
        EXPECT_EQ(reader.Text(), "");
        EXPECT_TRUE(reader.HasFailed());
        EXPECT_EQ(reader.Byte(), 0);  // and nothing is read after a failure
    }
    const std::uint8_t three[] = {1, 2, 3};
    BinaryReader reader(three);
    EXPECT_EQ(reader.Int32(), 0);
    EXPECT_EQ(reader.Int16(), 0);
    EXPECT_TRUE(reader.HasFailed());
}

TEST(DateTime, PartsAndTicks) {
    const DateTime moment = DateTime::FromParts({2024, 2, 29, 23, 59, 58});
    EXPECT_EQ(moment.UnixSeconds(), 1709251198);
    const DateTime::Parts parts = moment.PlusSeconds(2.5).ToParts();
    EXPECT_EQ(parts.month, 3);
    EXPECT_EQ(parts.day, 1);
    EXPECT_EQ(parts.second, 0);
    EXPECT_EQ(DateTime::FromParts({1, 1, 1, 0, 0, 0}).ticks, 0);
    EXPECT_EQ(DateTime{DateTime::TicksPerSecond / 2}.ToParts().second, 0);  // before 1970, too, parts are whole
    EXPECT_EQ(DateTime{DateTime::TicksPerDay - 1}.ToParts().hour, 23);
}

TEST(Clock, StandsStillForTests) {
    EXPECT_GT(Clock::UtcNow(), DateTime::FromParts({2024, 1, 1, 0, 0, 0}));
    Clock::SetForTests({42}, 120);
    EXPECT_EQ(Clock::UtcNow().ticks, 42);
    EXPECT_EQ(Clock::LocalOffsetMinutes(), 120);
    Clock::UseMachine();
    EXPECT_GT(Clock::UtcNow().ticks, 42);
}

}  // namespace tovrik
