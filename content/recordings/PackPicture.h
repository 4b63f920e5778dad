#pragma once

#include <string>

namespace tovrik {

// Centres an SVG or PNG drawing on a square of one colour ("#rrggbb") and writes a PNG.
void DrawPackPicture(const std::string& from, const std::string& to, const std::string& colour, int size = 512);

}  // namespace tovrik
