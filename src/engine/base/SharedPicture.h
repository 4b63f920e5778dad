// A picture that many holders share, such as a sound pack's. The file's head is checked at once; its pixels are decoded
// when they are first needed.
#pragma once
#include <memory>
#include <optional>

#include "engine/base/Files.h"
#include "engine/base/Pixels.h"

namespace tovrik {

class SharedPicture;
using SharedPictureRef = std::shared_ptr<const SharedPicture>;

class SharedPicture {
public:
    static SharedPictureRef FromPixels(Pixels pixels);
    static SharedPictureRef FromBytes(ByteList file);  // none unless it is a PNG or JPEG of a sensible size

    PictureSize Size() const { return size; }
    const Pixels& Get() const;  // empty when the rest of the file proves broken

private:
    PictureSize size;
    mutable ByteList encoded;
    mutable std::optional<Pixels> pixels;
};

}  // namespace tovrik
