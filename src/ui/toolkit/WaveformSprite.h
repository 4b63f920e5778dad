// Pictures of a sound as a row of bars, as loud as each part of it is beside the loudest.
#pragma once
#include "audio/AudioSamples.h"
#include "engine/interface/Pictures.h"

namespace tovrik {

struct WaveformSprite {
    static constexpr int BarWidth = 2, BarGap = 2, MinBar = 2;  // pixels

    // White, to be tinted; drawn by a worker. Without a size for no samples, or no room for them.
    static Picture Build(const AudioSamplesRef& samples, int width, int height);
    static Pixels Draw(const AudioSamples& samples, int width, int height);
    static void Release(Picture& picture) { picture = {}; }  // its texture is freed with the last copy
};

}  // namespace tovrik
