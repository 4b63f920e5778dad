// Pictures as pixels: rows from the bottom up, four bytes a pixel (red, green, blue, alpha).
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace tovrik {

struct Pixels {
    int width = 0, height = 0;
    std::vector<std::uint8_t> rgba;

    Pixels() = default;
    Pixels(int w, int h) : width(w), height(h), rgba(std::size_t(w) * std::size_t(h) * 4) {}
    std::uint8_t* At(int x, int y) { return &rgba[(std::size_t(y) * std::size_t(width) + std::size_t(x)) * 4]; }
    const std::uint8_t* At(int x, int y) const {
        return &rgba[(std::size_t(y) * std::size_t(width) + std::size_t(x)) * 4];
    }
};

// Copies so many pixels and multiplies their colours by their alpha, as renderers blend them.
void CopyPremultiplied(const std::uint8_t* from, std::uint8_t* to, std::size_t pixels);

struct PictureSize {
    int width = 0, height = 0;
};

// PNG and JPEG, photos as the camera was held. Sizes are read and checked before anything is decoded.
class PictureCodec {
public:
    static constexpr int MaxSide = 16'384;
    static constexpr std::int64_t MaxPixels = 64'000'000;

    static std::optional<PictureSize> Measure(std::span<const std::uint8_t> file);
    // Shrunk where a side is longer than `mostSide`.
    static std::optional<Pixels> Decode(std::span<const std::uint8_t> file, int mostSide = MaxSide);
    static PictureSize Fitting(PictureSize size, int mostSide);  // the same shape within so many pixels a side
    static std::vector<std::uint8_t> EncodePng(const Pixels& picture);
    static std::vector<std::uint8_t> EncodeJpeg(const Pixels& picture, int quality = 85);
    // Averages when shrinking; empty beyond the limits.
    static Pixels Scaled(const Pixels& picture, int width, int height);
};

}  // namespace tovrik
