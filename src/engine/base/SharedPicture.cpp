#include "engine/base/SharedPicture.h"

namespace tovrik {

SharedPictureRef SharedPicture::FromPixels(Pixels pixels) {
    auto picture = std::make_shared<SharedPicture>();
    picture->size = {pixels.width, pixels.height};
    picture->pixels = std::move(pixels);
    return picture;
}

SharedPictureRef SharedPicture::FromBytes(ByteList file) {
    const auto size = PictureCodec::Measure(file);
    if (!size) return nullptr;
    auto picture = std::make_shared<SharedPicture>();
    picture->size = *size;
    picture->encoded = std::move(file);
    return picture;
}

const Pixels& SharedPicture::Get() const {
    if (!pixels) {
        pixels = PictureCodec::Decode(encoded).value_or(Pixels{});
        encoded = {};
    }
    return *pixels;
}

}  // namespace tovrik
