#pragma once

#include <string>

namespace tovrik {

// Draws an SVG document in its own size and writes it as a PNG with transparency.
// The document may show pictures of the folder `assets`, such as "Portraits/Ziggy.png".
void DrawSvg(const std::string& document, const std::string& assets, const std::string& pngPath);

}  // namespace tovrik
