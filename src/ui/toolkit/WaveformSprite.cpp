#include "ui/toolkit/WaveformSprite.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>

namespace tovrik {

static float Peak(std::span<const float> samples) {
    float peak = 0;
    for (const float sample : samples) peak = std::max(peak, std::abs(sample));
    return peak;
}

Pixels WaveformSprite::Draw(const AudioSamples& samples, int width, int height) {
    Pixels pixels(width, height);
    for (std::size_t i = 0; i < pixels.rgba.size(); i += 4) std::fill_n(&pixels.rgba[i], 3, std::uint8_t(255));

    const std::span<const float> data = samples.Data();
    const float loudest = Peak(data), gain = loudest > 0.0001f ? 1 / loudest : 0;
    const int bars = std::max(width / (BarWidth + BarGap), 1), middle = height / 2;
    for (int bar = 0; bar < bars; ++bar) {
        auto start = [&](int number) { return std::size_t(std::int64_t(number) * samples.Length() / bars); };
        const float peak = Peak(data.subspan(start(bar), start(bar + 1) - start(bar)));
        const int half = std::max(int(std::nearbyint(gain * peak * float(middle))), MinBar);
        const int left = bar * (BarWidth + BarGap);
        for (int y = std::max(middle - half, 0); y <= std::min(middle + half, height - 1); ++y)
            for (int x = left; x < std::min(left + BarWidth, width); ++x) pixels.At(x, y)[3] = 255;
    }
    return pixels;
}

Picture WaveformSprite::Build(const AudioSamplesRef& samples, int width, int height) {
    if (!samples || samples->IsEmpty() || width <= 0 || height <= 0) return {};
    return Pictures::Load(SharedPicture::FromDrawing({width, height}, [=] { return Draw(*samples, width, height); }));
}

}  // namespace tovrik
