#include "gallery/Pages.h"

#include <algorithm>
#include <iterator>

namespace tovrik {

const std::vector<GalleryPage>& GalleryPages() {
    static const std::vector<GalleryPage> pages = [] {
        std::vector<GalleryPage> all;
        for (const auto pagesOf :
             {InterfacePages, SpacePages, EffectPages, StylePages, DialogPages, GamePages, ReactionsPages,
              GameWidgetPages, RoomPages, ProgressionPages, WayInPages, BrowserPages, LobbyPages, ThemePages,
              PacksPages, WorkshopPages, CreatorPages, WayOutPages, SocialPages})
            std::ranges::copy(pagesOf(), std::back_inserter(all));
        return all;
    }();
    return pages;
}

const GalleryPage* FindPage(std::string_view name) {
    const auto page = std::ranges::find(GalleryPages(), name, &GalleryPage::name);
    return page == GalleryPages().end() ? nullptr : &*page;
}

}  // namespace tovrik
