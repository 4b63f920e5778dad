#include "audio/WavCodec.h"

#include <cmath>
#include <gmock/gmock.h>
#include <limits>

#include "engine/base/Binary.h"
#include "tests/audio/Sounds.h"

namespace tovrik {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::span<const std::uint8_t> Letters(const char (&text)[5]) {
    return {reinterpret_cast<const std::uint8_t*>(text), 4};
}

struct Chunk {
    const char (&name)[5];
    ByteList body;
};

ByteList File(const std::vector<Chunk>& chunks) {
    BinaryWriter file;
    file.Bytes(Letters("RIFF"));
    file.Int32(0);  // no reader looks at it
    file.Bytes(Letters("WAVE"));
    for (const Chunk& chunk : chunks) {
        file.Bytes(Letters(chunk.name));
        file.Int32(static_cast<std::int32_t>(chunk.body.size()));
        file.Bytes(chunk.body);
        if (chunk.body.size() % 2) file.Byte(0);
    }
    return file.Take();
}

ByteList FormatBody(int code, int bits, int channels = 1, int rate = 16000) {
    BinaryWriter body;
    body.Int16(static_cast<std::int16_t>(code));
    body.Int16(static_cast<std::int16_t>(channels));
    body.Int32(rate);
    body.Int32(0);
    body.Int16(0);
    body.Int16(static_cast<std::int16_t>(bits));
    return body.Take();
}

std::vector<float> Samples(const ByteList& file) {
    AudioSamplesRef samples = WavCodec::Decode(file);
    return samples ? samples->Data() : std::vector<float>{-99};
}

template <class T> ByteList BytesOf(const std::vector<T>& values) {
    auto* first = reinterpret_cast<const std::uint8_t*>(values.data());
    return {first, first + values.size() * sizeof(T)};
}

TEST(WavCodec, Writes16BitMono) {
    EXPECT_THAT(
        WavCodec::Encode(Sound({1})),
        ElementsAre('R', 'I', 'F', 'F', 38, 0, 0, 0, 'W', 'A', 'V', 'E', 'f', 'm', 't', ' ', 16, 0, 0, 0, 1, 0, 1, 0,
                    0x80, 0x3E, 0, 0, 0, 0x7D, 0, 0, 2, 0, 16, 0, 'd', 'a', 't', 'a', 2, 0, 0, 0, 0xFF, 0x7F));
    constexpr int wildRate = 2'000'000'000;  // a take may have come with any
    EXPECT_EQ(WavCodec::Decode(WavCodec::Encode(AudioSamples::Make({1}, wildRate)))->SampleRate(), wildRate);
    EXPECT_THAT(WavCodec::Encode(nullptr), IsEmpty());
    EXPECT_THAT(WavCodec::Encode(Sound({})), IsEmpty());
    float infinity = std::numeric_limits<float>::infinity();
    std::vector<float> written = Samples(WavCodec::Encode(Sound({-1, 0.99999f, 2.5f, infinity, -infinity, NAN})));
    for (float& x : written) x *= 32768;
    EXPECT_THAT(written, ElementsAre(-32767, 32766, 32767, 32767, -32767, 0));
}

TEST(WavCodec, ReadsEveryPlainFormat) {
    auto read = [](int code, int bits, const ByteList& data, int channels = 1) {
        return Samples(File({{"fmt ", FormatBody(code, bits, channels)}, {"data", data}}));
    };
    EXPECT_THAT(read(1, 8, {0, 128, 255}), ElementsAre(-1, 0, 0.9921875f));
    EXPECT_THAT(read(1, 16, {0, 0x80, 0, 0x40, 7}), ElementsAre(-1, 0.5f));  // half a sample at the end
    EXPECT_THAT(read(1, 24, {0xFF, 0xFF, 0x7F, 0, 0, 0x80}), ElementsAre(8388607.0f / 8388608, -1));
    EXPECT_THAT(read(1, 32, BytesOf<std::int32_t>({1 << 30})), ElementsAre(0.5f));
    EXPECT_THAT(read(1, 16, BytesOf<std::int16_t>({0, 16384, -32768, 0, 1}), 2), ElementsAre(0.25f, -0.5f));
    EXPECT_THAT(read(3, 32, BytesOf<float>({2.5f, NAN, -INFINITY, 3e38f, 1e-3f})), ElementsAre(2.5f, 0, 0, 0, 1e-3f));

    ByteList extensible = FormatBody(0xFFFE, 16);
    extensible.resize(24);
    extensible.insert(extensible.end(), {1, 0, 0, 0});
    EXPECT_THAT(Samples(File({{"fmt ", extensible}, {"data", {0, 0x40}}})), ElementsAre(0.5f));
    EXPECT_FALSE(WavCodec::Decode(File({{"data", {0, 0}}, {"fmt ", FormatBody(0xFFFE, 16)}})));  // too short to tell

    for (auto [code, bits] : {std::pair(1, 12), {1, 64}, {3, 64}, {6, 8}, {7, 8}, {2, 4}, {1, 0}, {1, -16}})
        EXPECT_FALSE(WavCodec::Decode(File({{"fmt ", FormatBody(code, bits)}, {"data", ByteList(64)}})))
            << code << bits;
}

TEST(WavCodec, FindsItsChunks) {
    ByteList half = {0, 0x40}, format = FormatBody(1, 16);
    EXPECT_THAT(Samples(File({{"fmt ", format}, {"LIST", {1, 2, 3}}, {"data", half}})), ElementsAre(0.5f));
    EXPECT_THAT(Samples(File({{"data", half}, {"fmt ", format}})), ElementsAre(0.5f));
    EXPECT_FALSE(WavCodec::Decode(File({{"fmt ", format}, {"data", {}}})));
    EXPECT_FALSE(WavCodec::Decode(File({{"fmt ", format}})));
    EXPECT_FALSE(WavCodec::Decode(File({{"data", half}})));
    EXPECT_FALSE(WavCodec::Decode(File({{"fmt ", FormatBody(1, 16, 0)}, {"data", half}})));
    EXPECT_FALSE(WavCodec::Decode(File({{"fmt ", FormatBody(1, 16, 1, 0)}, {"data", half}})));

    ByteList claimsTooMuch = File({{"fmt ", format}, {"data", half}});
    claimsTooMuch[40] = 200;
    EXPECT_THAT(Samples(claimsTooMuch), ElementsAre(0.5f));
    claimsTooMuch[43] = 0x80;  // a negative size
    EXPECT_FALSE(WavCodec::Decode(claimsTooMuch));
    std::fill_n(&claimsTooMuch[40], 4, 0xFF);  // as "ffmpeg -f wav - > FILE" leaves it
    EXPECT_THAT(Samples(claimsTooMuch), ElementsAre(0.5f));
}

TEST(WavCodec, EveryCutFileIsReadSafely) {
    ByteList whole = WavCodec::Encode(Sound({1, 0.5f}));
    for (std::size_t length = 0; length < whole.size(); ++length) {
        ByteList cut(whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(length));  // its end is a real end
        EXPECT_EQ(WavCodec::Decode(cut) != nullptr, length > WavCodec::HeaderSize) << length;
    }
}

}  // namespace
}  // namespace tovrik
