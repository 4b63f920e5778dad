#include "engine/interface/Atlas.h"

#include "engine/interface/Textures.h"

namespace tovrik {

Atlas& Atlas::Shared() {
    static Atlas atlas;
    return atlas;
}

Atlas::Atlas() {
    Textures::Resize(0, side, side);
    pages.push_back({});
    Pixels spot(12, 12);  // white only at its corner: what lies beside it must not shine into letters
    for (int y = 0; y < 4; ++y) std::fill_n(spot.At(0, y), 4 * 4, std::uint8_t(255));
    AtlasPlace place = PlaceLetter(spot.width, spot.height);
    Textures::Write(place.texture, place.left, place.bottom, spot);
}

bool Atlas::Page::Take(int width, int height, AtlasPlace& place) {
    int x = shelfX, y = shelfY;
    bool isNewShelf = x + width > side;
    if (isNewShelf) {
        x = 0;
        y += shelfHeight;
    }
    if (width > side || y + height > end) return false;
    place = {texture, x, y};
    shelfX = x + width;
    shelfY = y;
    shelfHeight = isNewShelf ? height : std::max(shelfHeight, height);
    return true;
}

AtlasPlace Atlas::PlaceLetter(int width, int height) {
    constexpr int forPictures = 640;  // rows, even where a language has letters for all of the page
    AtlasPlace place;
    pages.front().end = side - std::max(pictures.shelfY + pictures.shelfHeight, forPictures);
    while (!pages[current].Take(width, height, place)) {
        if (++current < pages.size()) continue;
        if (pages.size() < mostPages) {
            AddPage();
            continue;
        }
        for (std::size_t i = 1; i < pages.size(); ++i) pages[i] = {.texture = pages[i].texture};
        current = 1;
        ++generation;
    }
    // Another page's memory takes longer than a frame: a worker has it ready in time.
    const Page& last = pages.back();
    if (pages.size() < mostPages && !spare.IsRunning() && !spare.IsDone() && last.shelfY > last.end / 3)
        spare = WorkerTask<Memory>::Run([] { return Memory(std::size_t(side) * side * 4); }, true);
    return place;
}

void Atlas::AddPage() {
    const bool isReady = spare.IsDone() && !spare.HasFailed();
    const int texture = isReady ? Textures::CreateEmpty(side, side) : Textures::Create(side, side);
    if (isReady) {
        Textures::Fill(texture, spare.Take());
        spare = {};
    }
    pages.push_back({.texture = texture});
}

std::optional<AtlasPlace> Atlas::PlacePicture(int width, int height) {
    AtlasPlace place;
    pictures.end = side - pages.front().shelfY - pages.front().shelfHeight;
    if (!pictures.Take(width, height, place)) return std::nullopt;
    place.bottom = side - place.bottom - height;
    return place;
}

}  // namespace tovrik
