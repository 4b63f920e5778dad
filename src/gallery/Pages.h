// The gallery's pages: panels and scenes shown on their own, for a look at them and for the picture tests.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace tovrik {

class Node;

struct GalleryPage {
    std::string name;
    void (*build)(Node* scene);
    double seconds = 0.5;  // that pass before the picture is taken
    int arguments = 0;     // the most that it takes, between its name and the picture's file
};

const std::vector<GalleryPage>& GalleryPages();
const GalleryPage* FindPage(std::string_view name);  // none: there is no such page
inline std::vector<std::string> GalleryArguments;    // of the page that is shown

// Each source of pages ends in a list of them, and GalleryPages joins these.
std::vector<GalleryPage> InterfacePages(), SpacePages(), EffectPages(), StylePages(), DialogPages(), GamePages(),
    ReactionsPages(), GameWidgetPages(), RoomPages(), ProgressionPages(), WayInPages(), BrowserPages(), LobbyPages(),
    ThemePages(), PacksPages(), WorkshopPages(), CreatorPages(), WayOutPages(), SocialPages();

}  // namespace tovrik
