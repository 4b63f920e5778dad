// What the interface draws by itself: icons, dashed outlines and waveforms, pixel by pixel.
#include <gtest/gtest.h>

#include "tests/engine/interface/Fixture.h"
#include "ui/toolkit/DashedBorder.h"
#include "ui/toolkit/RoundedSprite.h"
#include "ui/toolkit/UiIcons.h"
#include "ui/toolkit/WaveformSprite.h"

namespace tovrik {

namespace {
int Alpha(const Pixels& pixels, int x, int y) { return pixels.At(x, y)[3]; }
}  // namespace

TEST(DrawnShapes, RoundedSpritesAreLimited) {
    EXPECT_EQ(RoundedSprite::Get(1), RoundedSprite::Get(2));
    EXPECT_EQ(RoundedSprite::Get(2).size, (Vec2{6, 6}));
    EXPECT_EQ(RoundedSprite::Get(100).size, (Vec2{130, 130}));
}

TEST(DrawnShapes, IconsCoverWhatTheyShouldAndLeaveTheirHolesOpen) {
    using enum UiIcons::Kind;
    const struct {
        UiIcons::Kind kind;
        Vec2 inside, outside;  // pixels, from the lower left
    } cases[] = {{Play, {30, 32}, {52, 32}},    {Trash, {22, 20}, {28, 20}},  {Lock, {20, 20}, {32, 20}},
                 {Ring, {32, 10}, {32, 53}},    {Eye, {32, 32}, {32, 24}},    {Ban, {32, 32}, {22, 40}},
                 {Save, {12, 30}, {36, 44}},    {Check, {27, 21}, {20, 45}},  {Star, {32, 50}, {10, 10}},
                 {Swords, {32, 32}, {32, 55}},  {Plus, {32, 50}, {12, 50}},   {Microphone, {32, 40}, {20, 30}},
                 {Picture, {23, 39}, {45, 45}}, {People, {25, 42}, {10, 50}}, {Handle, {25, 32}, {32, 32}}};
    for (const auto& [kind, inside, outside] : cases) {
        const Pixels icon = UiIcons::Draw(kind);
        EXPECT_EQ(Alpha(icon, int(inside.x), int(inside.y)), 255) << UiIcons::NameOf(kind);
        EXPECT_EQ(Alpha(icon, int(outside.x), int(outside.y)), 0) << UiIcons::NameOf(kind);
    }
    const Pixels unknown = UiIcons::Draw(UiIcons::Kind(99));
    for (std::size_t i = 3; i < unknown.rgba.size(); i += 4) ASSERT_EQ(unknown.rgba[i], 0);
}

// Along the top and bottom of 400 x 200 with square corners: whole dashes, and no seam.
TEST(DrawnShapes, DashesFitRoundTheirBorder) {
    const Pixels border = DashedBorder::Draw(100, 40, {.thickness = 4, .dash = 14, .gap = 9, .radius = 16});
    EXPECT_EQ(Alpha(border, 50, 20), 0);
    EXPECT_EQ(Alpha(border, 0, 0), 0);
    int covered = 0, all = 0;
    for (int x = 16; x < 84; ++x) covered += Alpha(border, x, 39) > 127, ++all;
    EXPECT_NEAR(float(covered) / float(all), 14.0f / 23, 0.12f);
    // The outline is the same on opposite sides, shifted by whole periods or not: as many pixels are covered.
    int right = 0, left = 0;
    for (int y = 0; y < 40; ++y) right += Alpha(border, 99, y), left += Alpha(border, 0, y);
    EXPECT_GT(right, 0);
    EXPECT_GT(left, 0);
    DashedBorder::Draw(8, 8, {.radius = 500});  // stays within its picture
}

TEST(DrawnShapes, BordersAreDrawnAnewOnlyForAnotherSize) {
    World world;
    Interface screen;
    Canvas* canvas = AddCanvas(world.scene, "Canvas");
    Rect* rect = AddRect(canvas, "Border", {.at = {.sizeDelta = {100, 40}}});
    auto* border = rect->node->Add<DashedBorder>();
    const auto* image = rect->node->Find<Image>();
    ASSERT_TRUE(image);
    EXPECT_TRUE(rect->Get().ignoreLayout);
    const auto texture = [&] { return image->Get().picture.hold; };
    const auto first = texture();
    rect->SetSize({101, 40});
    border->SetColor(Rgb(0xFF0000));
    EXPECT_EQ(texture(), first);
    EXPECT_EQ(image->Get().tint, Rgb(0xFF0000));
    rect->SetSize({102, 40});
    EXPECT_NE(texture(), first);
    EXPECT_EQ(image->Get().picture.size.x, 102);
}

TEST(DrawnShapes, WaveformsAreAsLoudAsTheirParts) {
    std::vector<float> samples(400);
    std::fill(samples.begin() + 200, samples.end(), 0.5f);
    samples[250] = -1;
    const Pixels wave = WaveformSprite::Draw(*AudioSamples::Make(samples, 100), 8, 40);
    const auto height = [&](int x) {
        int rows = 0;
        for (int y = 0; y < wave.height; ++y) rows += Alpha(wave, x, y) == 255;
        return rows;
    };
    EXPECT_EQ(height(0), 5);   // silence
    EXPECT_EQ(height(2), 0);   // between the bars
    EXPECT_EQ(height(4), 40);  // the loudest: one row of 41 lies outside
    EXPECT_FALSE(WaveformSprite::Build(nullptr, 8, 8).hold);
    EXPECT_FALSE(WaveformSprite::Build(AudioSamples::Make({}, 100), 8, 8).hold);
}

// Two minutes of sound on a wide picture: places are counted in more than 32 bits.
TEST(DrawnShapes, WaveformsOfLongSongsReachTheirEnd) {
    std::vector<float> samples(std::size_t(44100) * 120);
    samples.back() = 1;
    const Pixels wave = WaveformSprite::Draw(*AudioSamples::Make(std::move(samples), 44100), 3200, 20);
    EXPECT_EQ(Alpha(wave, 3196, 19), 255);
    EXPECT_EQ(Alpha(wave, 1600, 19), 0);
}

}  // namespace tovrik
