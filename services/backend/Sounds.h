// Makes the sounds and packs that the stand-in offers for download, from the recipes in `data/sounds.json`: always the
// same bytes for the same recipe.
#pragma once
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

#include "services/backend/Store.h"

namespace tovrik::standin {

std::string MakeSound(const Record& recipe);  // a mono 16-bit WAV file

// One file of a pack of the content file, the manifest "theme.json" or a sound; none when it has no such file.
std::optional<std::string> PackFile(const Record& pack, const Record& sounds, std::string_view file);
std::size_t PackSize(const Record& pack, const Record& sounds);  // of all its files

}  // namespace tovrik::standin
