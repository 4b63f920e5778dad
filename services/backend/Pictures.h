// Draws the pictures of sounds and packs from the recipes of the sounds.
#pragma once
#include <string>
#include <string_view>

#include "services/backend/Store.h"

namespace tovrik::standin {

// A PNG file: how the sound rises and falls, in colours that belong to the name.
std::string DrawSound(const Record& recipe, std::string_view name);

}  // namespace tovrik::standin
