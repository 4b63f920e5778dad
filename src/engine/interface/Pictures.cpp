#include "engine/interface/Pictures.h"

#include <unordered_map>

#include "engine/interface/Textures.h"

namespace tovrik {

Picture Pictures::Own(int texture, int width, int height) {
    struct Owner {
        int texture;
        ~Owner() { Textures::Free(texture); }
    };
    return {.texture = texture,
            .size = {float(width), float(height)},
            .uv = {{0, 0}, {1, 1}},
            .hold = std::shared_ptr<const void>(new Owner{texture},
                                                [](const void* owner) { delete static_cast<const Owner*>(owner); })};
}

Picture Pictures::From(const Pixels& pixels, const Margins& border) {
    Picture picture = Own(Textures::Create(pixels.width, pixels.height), pixels.width, pixels.height);
    picture.border = border;
    Textures::Write(picture.texture, 0, 0, pixels);
    return picture;
}

void Pictures::Write(const Picture& picture, const Pixels& pixels, int left, int bottom) {
    if (picture.hold) Textures::Write(picture.texture, left, bottom, pixels);
}

Picture Pictures::View(int width, int height) { return Own(Textures::CreateView(width, height), width, height); }

// Its outermost pixels are repeated round it, so that neighbours on the same texture never shine in.
static Pixels WithRim(const Pixels& from) {
    Pixels to(from.width + 2, from.height + 2);
    for (int y = 0; y < to.height; ++y) {
        const int same = std::clamp(y - 1, 0, from.height - 1);
        std::copy_n(from.At(0, same), 4, to.At(0, y));
        std::copy_n(from.At(0, same), from.width * 4, to.At(1, y));
        std::copy_n(from.At(from.width - 1, same), 4, to.At(to.width - 1, y));
    }
    return to;
}

Pictures::Spot Pictures::Reserve(PictureSize size) {
    constexpr int mostSide = 256;
    const auto [width, height] = size;
    if (width <= mostSide && height <= mostSide)
        if (const auto place = Atlas::Shared().PlacePicture(width + 2, height + 2)) {
            const Vec2 corner{float(place->left + 1), float(place->bottom + 1)}, sides{float(width), float(height)};
            return {.picture = {.texture = place->texture,
                                .size = sides,
                                .uv = {corner * (1.0f / Atlas::side), (corner + sides) * (1.0f / Atlas::side)}},
                    .left = place->left,
                    .bottom = place->bottom,
                    .isShared = true};
        }
    return {.picture = Own(Textures::CreateEmpty(width, height), width, height)};
}

Pixels Pictures::Spot::Ready(Pixels pixels) const {
    if (isShared) return WithRim(pixels);
    CopyPremultiplied(pixels.rgba.data(), pixels.rgba.data(), pixels.rgba.size() / 4);
    return pixels;
}

void Pictures::Spot::Write(Pixels ready) const {
    if (isShared)
        Textures::Write(picture.texture, left, bottom, ready);
    else
        Textures::Fill(picture.texture, std::move(ready.rgba));
}

Picture Pictures::Keep(const Pixels& pixels) {
    if (pixels.width <= 0 || pixels.height <= 0) return {};
    const Spot spot = Reserve({pixels.width, pixels.height});
    spot.Write(spot.Ready(pixels));
    return spot.picture;
}

Picture Pictures::Shape(const std::string& key, const std::function<Pixels()>& draw, const Margins& border) {
    static std::unordered_map<std::string, Picture> shapes;
    auto known = shapes.find(key);
    if (known == shapes.end()) known = shapes.emplace(key, Keep(draw())).first;
    return known->second.With(border);
}

}  // namespace tovrik
