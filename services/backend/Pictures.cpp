#include "services/backend/Pictures.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <png.h>
#include <stdexcept>
#include <vector>

namespace tovrik::standin {

namespace {

constexpr int Side = 256, Bars = 9;

using Rgb = std::array<double, 3>;

// Bright colours all around the wheel.
Rgb Hue(double turn) {
    Rgb colour{};
    for (std::size_t i = 0; i < 3; ++i) colour[i] = 0.62 + 0.33 * std::cos(6.283 * (turn - static_cast<double>(i) / 3));
    return colour;
}

// The height of each bar, 0 to 1: that of the sound's pitch at its moment.
std::array<double, Bars> BarsOf(const Record& recipe) {
    double whole = 0;
    for (const Record& part : recipe.at("parts")) whole += part.at("seconds").get<double>();
    std::array<double, Bars> heights{};
    for (std::size_t i = 0; i < heights.size(); ++i) {
        double left = whole * (static_cast<double>(i) + 0.5) / Bars;
        for (const Record& part : recipe.at("parts")) {
            const double seconds = part.at("seconds"), from = part.value("from", 0.0);
            if (left > seconds) {
                left -= seconds;
                continue;
            }
            const double pitch = from > 0 ? from * std::pow(part.value("to", from) / from, left / seconds) : 0;
            heights[i] = pitch > 0 ? std::clamp(std::log2(pitch / 80) / 5.5, 0.15, 1.0) : 0.06;
            break;
        }
    }
    return heights;
}

}  // namespace

std::string DrawSound(const Record& recipe, std::string_view name) {
    std::uint32_t seed = 7;
    for (const char letter : name) seed = seed * 31 + static_cast<unsigned char>(letter);
    const double turn = (seed * 2654435761U >> 16) % 360 / 360.0;  // names that follow each other differ
    const Rgb top = Hue(turn), bottom = Hue(turn + 0.14);
    const std::array<double, Bars> heights = BarsOf(recipe);

    std::vector<std::uint8_t> pixels;
    pixels.reserve(std::size_t{3} * Side * Side);
    constexpr double step = Side * 0.8 / Bars, radius = step * 0.32;
    for (int y = 0; y < Side; ++y) {
        for (int x = 0; x < Side; ++x) {
            const double along = (x - Side * 0.1) / step;
            const int bar = std::clamp(static_cast<int>(std::floor(along)), 0, Bars - 1);
            const double half = std::max(0.0, heights[static_cast<std::size_t>(bar)] * Side * 0.36 - radius);
            const double aside = (along - bar - 0.5) * step;
            const double above = std::max(0.0, std::abs(y - Side * 0.5) - half);
            const double white = std::clamp(radius - std::hypot(aside, above) + 0.5, 0.0, 1.0);
            const double down = (x + 2.0 * y) / (3.0 * Side);
            for (std::size_t i = 0; i < 3; ++i) {
                const double back = top[i] + (bottom[i] - top[i]) * down;
                pixels.push_back(static_cast<std::uint8_t>(std::lround(255 * (back + (1 - back) * white))));
            }
        }
    }

    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = image.height = Side;
    image.format = PNG_FORMAT_RGB;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string file(size, '\0');
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels.data(), 0, nullptr))
        throw std::runtime_error(image.message);
    file.resize(size);
    return file;
}

}  // namespace tovrik::standin
