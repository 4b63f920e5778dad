#include <gmock/gmock.h>
#include <stdexcept>

#include "scoring/MfccExtractor.h"
#include "tests/audio/Sounds.h"

namespace tovrik {
namespace {

using testing::Each;
using testing::FloatNear;

TEST(Fft, FindsWhatASoundIsMadeOf) {
    Fft<float> fft(512);
    std::vector<float> real(512), imaginary(512), power(257), impulse = {1};
    fft.PowerSpectrum(impulse, real, imaginary, power);
    EXPECT_THAT(power, Each(FloatNear(1.0f / 512, 1e-8f)));

    for (std::size_t i = 0; i < 512; ++i)
        real[i] = static_cast<float>(std::cos(2 * std::numbers::pi * 5 * static_cast<double>(i) / 512));
    std::ranges::fill(imaginary, 0.0f);
    fft.Transform(real, imaginary);
    for (std::size_t i = 0; i < 512; ++i) {
        EXPECT_NEAR(real[i], i == 5 || i == 507 ? 256 : 0, 1e-3f) << i;
        EXPECT_NEAR(imaginary[i], 0, 1e-3f) << i;
    }
}

TEST(Fft, KnowsItsLengths) {
    for (auto [value, power] : {std::pair(0, 1), {1, 1}, {400, 512}, {512, 512}})
        EXPECT_EQ(NextPowerOfTwo(value), power);
    try {
        Fft<float> fft(6);
        FAIL();
    } catch (const std::invalid_argument& refusal) {
        EXPECT_STREQ(refusal.what(), "La taille de FFT doit etre une puissance de 2 (recu 6).");
    }
}

TEST(MfccExtractor, DescribesTimbreWhateverTheLoudness) {
    MfccExtractor extractor(16000);
    EXPECT_TRUE(extractor.Extract(nullptr).empty());
    EXPECT_TRUE(extractor.Extract(Constant(1, 399)).empty());
    auto soft = extractor.Extract(Noise(1, 0.05f)), loud = extractor.Extract(Noise(1, 0.5f));
    ASSERT_EQ(soft.size(), 98U);
    EXPECT_THAT(soft, Each(testing::SizeIs(13)));
    for (std::size_t i = 1; i < 13; ++i) EXPECT_NEAR(soft[40][i], loud[40][i], 1e-3f) << i;
    EXPECT_NEAR(loud[40][0] - soft[40][0], std::log(100) * std::sqrt(26), 1e-2f);

    MfccExtractor::ApplyCepstralMeanNormalization(soft);
    float sum = 0;
    for (const std::vector<float>& frame : soft) sum += frame[3];
    EXPECT_NEAR(sum, 0, 1e-3f);
}

}  // namespace
}  // namespace tovrik
