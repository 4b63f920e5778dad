// A picture that the player brought into the pack creator, to be chosen for the pack and its sounds.
#pragma once
#include <memory>
#include <string>

#include "engine/interface/Pictures.h"
#include "themes/ThemeDraft.h"

namespace tovrik {

struct ImportedImage {
    static constexpr int ThumbnailSide = 384;  // pixels

    std::string name;
    PictureFile bytes;      // these very bytes go into the pack
    std::string extension;  // with its dot
    SharedPictureRef preview;
    Picture sprite;  // of the preview; made on the main thread

    // None unless all of the file can be read as a picture. From any thread, without the sprite.
    static std::shared_ptr<ImportedImage> Read(std::string name, PictureFile bytes, std::string extension);
};
using ImportedImageRef = std::shared_ptr<const ImportedImage>;

}  // namespace tovrik
