#include <gtest/gtest.h>

#include "audio/WaveformTexture.h"
#include "engine/interface/Textures.h"

namespace tovrik {
namespace {

constexpr Colour Back{0, 0, 0, 1}, Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1};

// One column from the bottom up, a letter a pixel.
std::string Column(const WaveformTexture& wave, int x) {
    std::string letters;
    for (int y = 0; y < wave.Height(); ++y) {
        const std::uint8_t* pixel = wave.Buffer().At(x, y);
        letters += pixel[0] ? 'r' : pixel[1] ? 'g' : pixel[2] ? 'b' : '.';
    }
    return letters;
}

TEST(Waveforms, DrawBarsAroundTheMiddleRow) {
    const Colour bands[] = {Red, Green, Blue};
    const struct {
        int height;
        float level;
        const char* column;
    } cases[] = {
        {9, 0, "...brb..."},  // three pixels at least
        {12, 0.5f, "...bbgrgbb.."},
        {8, 1, "bbgrrrgb"},  // the upper tip falls outside
        {8, 7, "bbgrrrgb"},
    };
    for (const auto& c : cases) {
        WaveformTexture wave(3, c.height, Back);
        wave.DrawColumn(1, c.level, bands);
        EXPECT_EQ(Column(wave, 1), c.column) << c.height << " " << c.level;
        EXPECT_EQ(Column(wave, 0), std::string(std::size_t(c.height), '.'));
    }
}

TEST(Waveforms, IgnoreWhatLiesOutside) {
    WaveformTexture tiny(0, -3, Back);
    EXPECT_EQ(tiny.Width(), 1);
    EXPECT_EQ(tiny.Height(), 1);
    WaveformTexture wave(4, 3, Back);
    wave.DrawColumn(-1, 1, Red);
    wave.DrawColumn(4, 1, Red);
    wave.DrawColumn(1, 1, std::span<const Colour>{});
    wave.DrawEnvelope(nullptr, 0, 4, Red);
    wave.FillColumns(3, 2, Red);
    for (int x = 0; x < 4; ++x) EXPECT_EQ(Column(wave, x), "...");
    wave.FillColumns(-5, 1, Red);
    wave.FillColumns(3, 900, Green);
    wave.DrawCenterLine(Blue);
    EXPECT_EQ(Column(wave, 0), "rbr");
    EXPECT_EQ(Column(wave, 1), ".b.");
    EXPECT_EQ(Column(wave, 3), "gbg");
    wave.Clear();
    EXPECT_EQ(Column(wave, 0), "...");
}

TEST(Waveforms, AnEnvelopeShowsOnePeakAColumn) {
    WaveformTexture wave(20, 32, Back);
    const auto sound = AudioSamples::Make({0, 0.05f, -1, 0, 0, 0, 0, 0, 0, 0}, 10);
    auto filled = [&](int x) { return std::ranges::count(Column(wave, x), 'r'); };
    wave.DrawEnvelope(sound, 0, 20, Red);
    EXPECT_EQ(filled(0), 3);
    EXPECT_EQ(filled(1), 15);
    EXPECT_EQ(filled(2), 32);
    EXPECT_EQ(filled(15), 3);  // past the end of a short sound
    wave.Clear();
    wave.DrawEnvelope(sound, -1, 1, Red, 0);  // five samples a column, the first column outside, no gain
    EXPECT_EQ(filled(0), 3);
    EXPECT_EQ(filled(1), 0);
}

TEST(Waveforms, ApplyShowsTheBuffer) {
    WaveformTexture wave(2, 2, Back);
    auto shown = [&] { return Textures::Find(wave.Texture().texture)->pixels[0]; };
    wave.FillColumns(0, 2, Red);
    EXPECT_EQ(shown(), 0);
    wave.Apply();
    EXPECT_EQ(shown(), 255);
}

}  // namespace
}  // namespace tovrik
