// The textures that letters share with small pictures, so that an image and its caption are drawn by one command.
#pragma once
#include <optional>
#include <vector>

#include "engine/base/Workers.h"
#include "engine/interface/Geometry.h"

namespace tovrik {

struct AtlasPlace {
    int texture = 0, left = 0, bottom = 0;
};

// The first page holds a white spot, letters from the bottom up, and pictures from the top down. More letters get pages
// of their own; once there are `mostPages`, those start anew, and everything is painted again.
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
    struct Page {
        int texture = 0, shelfX = 0, shelfY = 0, shelfHeight = 0, end = side;
        bool Take(int width, int height, AtlasPlace& place);
    };
    Atlas();
    void AddPage();
    std::vector<Page> pages;
    std::size_t current = 0;
    Page pictures;  // of the first page, counted from its top
    int generation = 0;
    using Memory = std::vector<std::uint8_t>;
    WorkerTask<Memory> spare;
};

}  // namespace tovrik
