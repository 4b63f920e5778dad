// Turns a letter's coverage into distances from its outline, from which one shader draws it sharp at any size, fat,
// soft or as an outline.
#pragma once
#include <cstdint>
#include <vector>

namespace tovrik {

// `coverage`: rows of one byte a pixel. The result: 128 on the outline, 255 from `reach` pixels inside on, 0 from
// `reach` pixels outside on.
std::vector<std::uint8_t> DistanceField(const std::vector<std::uint8_t>& coverage, int width, int height, float reach);

}  // namespace tovrik
