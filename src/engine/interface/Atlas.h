// The textures that letters share with small pictures, so that an image and its caption are drawn by one command.
#pragma once
#include <optional>
#include <vector>

#include "engine/interface/Geometry.h"

namespace tovrik {

struct AtlasPlace {
    int texture = 0, left = 0, bottom = 0;
    int colour = 0;  // of a letter: the one it is kept in, from red to alpha
};

// The first page holds a white spot, pictures and letters. More letters get pages of their own; once there are
// `mostPages`, those start anew, and everything is painted again. A page begins low, and grows as it fills.
class Atlas {
public:
    static constexpr int side = 2048, mostPages = 6;
    static constexpr Box white{{1.0f / side, 1.0f / side}, {3.0f / side, 3.0f / side}};  // on texture 0

    static Atlas& Shared();
    AtlasPlace PlaceLetter(int width, int height);
    std::optional<AtlasPlace> PlacePicture(int width, int height);  // none: it needs a texture of its own

    // Another number once letters outside texture 0 have lost their places.
    int Generation() const { return generation; }

private:
    // A row of things about as high, side by side. Letters lie in it four deep: one in each colour.
    struct Shelf {
        int bottom = 0, height = 0, end = 0, colour = 0;
    };
    struct Page {
        int texture = 0;
        int rows = 0;  // that it has so far
        int used = 0;  // of them, by shelves
        std::vector<Shelf> letters{}, pictures{};
    };
    Atlas();
    // Shelves of these things may reach up to the row `most`.
    static std::optional<AtlasPlace> Take(Page& page, std::vector<Shelf> Page::*kind, int width, int height, int most);
    void AddPage(int texture);
    std::vector<Page> pages;
    std::size_t current = 0;  // for letters
    int generation = 0;
};

}  // namespace tovrik
