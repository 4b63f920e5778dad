// Any file as a picture. Large ones are measured, but not decoded: that would only take time.
#include "engine/base/Pixels.h"
#include "tests/fuzz/Fuzz.h"

namespace tovrik {

void Try(std::span<const std::uint8_t> input) {
    constexpr int mostPixels = 1 << 20;
    const std::optional<PictureSize> size = PictureCodec::Measure(input);
    if (!size || size->width * size->height > mostPixels) return;
    const std::optional<Pixels> picture = PictureCodec::Decode(input);
    if (!picture) return;
    Demand(picture->width == size->width && picture->height == size->height, "a picture is as large as its head says");
    const std::optional<Pixels> again = PictureCodec::Decode(PictureCodec::EncodePng(*picture));
    Demand(again && again->rgba == picture->rgba, "a PNG comes back the same");
    PictureCodec::Scaled(*picture, 7, 300);
}

}  // namespace tovrik
