#pragma once

#include <string>

namespace tovrik {

// Draws an SVG document in its own size and writes it as a PNG with transparency.
void DrawSvg(const std::string& document, const std::string& pngPath);

}  // namespace tovrik
