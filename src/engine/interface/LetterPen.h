// LetterPen: opens font files, and draws their letters as distances from the outline. Each is for one thread at a time.
#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <tuple>

#include "engine/base/Files.h"
#include "engine/interface/Textures.h"

using FT_Library = struct FT_LibraryRec_*;
using FT_Face = struct FT_FaceRec_*;

namespace tovrik {

struct FontFile {
    Path path;
    int index = 0;  // in a file of several fonts
    int size = 0;   // pixels of one letter size
    auto operator<=>(const FontFile&) const = default;
};

class LetterPen {
public:
    LetterPen();
    ~LetterPen();
    LetterPen(const LetterPen&) = delete;
    LetterPen& operator=(const LetterPen&) = delete;

    FT_Face Open(const FontFile& file);  // none: it can't be read. Stays open
    // The letter and `margin` pixels round it. None: the font can't draw it.
    std::optional<Textures::Letter> Draw(const FontFile& file, std::uint32_t number, int width, int height, int margin);

private:
    FT_Library library = nullptr;
    std::map<FontFile, FT_Face> faces;
};

}  // namespace tovrik
