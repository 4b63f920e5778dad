// Makes the sounds and packs that the stand-in offers for download, from the recipes in `data/sounds.json`: always the
// same bytes for the same recipe.
#pragma once
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "services/backend/Store.h"

namespace tovrik::standin {

std::string MakeSound(const Record& recipe);  // a mono 16-bit WAV file

enum class ClipFormat : std::uint8_t { Mp3, Ogg };
std::string MakeClip(const Record& recipe, ClipFormat format);  // the same sound, compressed

// One file of a pack of the content file: the manifest "theme.json", a sound or a picture; none when it has no such
// file.
std::optional<std::string> PackFile(const Record& pack, const Record& sounds, std::string_view file);
std::string PackArchive(const Record& pack, const Record& sounds);  // all of them, as a zip file
std::size_t PackSize(const Record& pack, const Record& sounds);     // of its manifest and its sounds

}  // namespace tovrik::standin
