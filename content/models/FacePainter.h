#pragma once

#include "CharacterDesign.h"

namespace tovrik {

// The last one is the neutral face with closed eyes, shown for a tenth of a second now and then.
// The order is the order of the cells in the picture, row by row from the top left.
inline constexpr std::array<std::string_view, 12> ExpressionNames{"Neutral", "Happy",  "VeryHappy", "Sad",
                                                                  "Crying",  "Angry",  "Shocked",   "Exhausted",
                                                                  "Proud",   "Scared", "Singing",   "Blink"};
inline constexpr int FaceColumns = 4, FaceRows = 3, FaceCellSize = 256;

struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;  // RGBA
};

// One picture with all expressions; the game shows one by moving the texture coordinates.
Picture PaintFaces(const FaceStyle& style);

}  // namespace tovrik
