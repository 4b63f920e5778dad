#include "ui/themes/ImportedImage.h"

#include <utility>

namespace tovrik {

std::shared_ptr<ImportedImage> ImportedImage::Read(std::string name, PictureFile bytes, std::string extension) {
    auto pixels = bytes ? PictureCodec::Decode(*bytes, ThumbnailSide) : std::nullopt;
    if (!pixels) return nullptr;
    return std::make_shared<ImportedImage>(ImportedImage{.name = std::move(name),
                                                         .bytes = std::move(bytes),
                                                         .extension = std::move(extension),
                                                         .preview = SharedPicture::FromPixels(*std::move(pixels))});
}

}  // namespace tovrik
