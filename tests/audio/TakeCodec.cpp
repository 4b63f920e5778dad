#include "audio/TakeCodec.h"

#include <gmock/gmock.h>

#include "audio/AudioSampleUtils.h"
#include "audio/WavCodec.h"
#include "engine/base/Binary.h"
#include "tests/audio/Sounds.h"

namespace tovrik {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

ByteList Payload(int rate, int count, std::size_t bodyBytes) {
    BinaryWriter payload;
    payload.Int32(TakeCodec::Magic);
    payload.Int32(rate);
    payload.Int32(count);
    payload.Bytes(ByteList(bodyBytes));
    return payload.Take();
}

TEST(TakeCodec, WritesTwoSamplesAByte) {
    EXPECT_THAT(TakeCodec::Encode(Sound({1})), ElementsAre('T', 'T', 'K', '1', 0x80, 0x3E, 0, 0, 1, 0, 0, 0, 7));
    EXPECT_EQ(TakeCodec::Encode(Constant(-1, 2)).size(), 13U);
    ByteList three = TakeCodec::Encode(Constant(-1, 3));
    EXPECT_EQ(three.size(), 14U);
    EXPECT_EQ(three.back() >> 4, 0);
    EXPECT_THAT(TakeCodec::Encode(Sound({})), IsEmpty());
    EXPECT_THAT(TakeCodec::Encode(nullptr), IsEmpty());
}

TEST(TakeCodec, DecodesWhatWasSent) {
    EXPECT_THAT(TakeCodec::Decode(TakeCodec::Encode(Sound({1})))->Data(), ElementsAre(11.0f / 32768));
    EXPECT_THAT(TakeCodec::Decode(TakeCodec::Encode(Constant(0, 100)))->Data(), Each(0.0f));

    AudioSamplesRef sent = Sine(220, 0.5f), heard = TakeCodec::Decode(TakeCodec::Encode(sent));
    ASSERT_EQ(heard->Length(), sent->Length());
    std::vector<float> error;
    for (std::size_t i = 0; i < sent->Data().size(); ++i) error.push_back(heard->Data()[i] - sent->Data()[i]);
    EXPECT_LT(AudioSampleUtils::Rms(error), 0.01f);
}

TEST(TakeCodec, RefusesWhatIsNoWholeTake) {
    EXPECT_TRUE(TakeCodec::Decode(Payload(16000, 0, 0))->IsEmpty());
    EXPECT_EQ(TakeCodec::Decode(Payload(16000, 3, 9))->Length(), 3);
    EXPECT_FALSE(TakeCodec::Decode({}));
    for (auto [rate, count] : {std::pair(0, 2), {-1, 2}, {16000, -1}, {16000, 5}, {16000, 0x7FFFFFFF}})
        EXPECT_FALSE(TakeCodec::Decode(Payload(rate, count, 2))) << rate << ' ' << count;

    ByteList looks = Payload(0, 0, 0);
    EXPECT_TRUE(TakeCodec::Looks(looks));
    looks.pop_back();
    EXPECT_FALSE(TakeCodec::Looks(looks));
    EXPECT_FALSE(TakeCodec::Looks(WavCodec::Encode(Sound({1}))));
}

TEST(TakeCodec, RoundTripsThroughWav) {
    AudioSamplesRef sent = Sine(300, 0.1f, 0.5f, 22050);
    ByteList wav = WavCodec::Encode(sent);
    EXPECT_EQ(TakeCodec::RoundTrip(wav), WavCodec::Encode(TakeCodec::Decode(TakeCodec::Encode(WavCodec::Decode(wav)))));
    EXPECT_THAT(TakeCodec::RoundTrip({}), IsEmpty());
    EXPECT_EQ(TakeCodec::RoundTrip({1, 2, 3}), (ByteList{1, 2, 3}));
}

}  // namespace
}  // namespace tovrik
