// Colours in the game's own files are texts such as "FF8800". With this, records of such files hold a Colour.
#pragma once
#include "engine/base/Json.h"
#include "engine/interface/Geometry.h"

namespace tovrik {

bool ReadJson(const Json& from, Colour& to);  // anything else than six hexadecimal digits changes nothing

}  // namespace tovrik
