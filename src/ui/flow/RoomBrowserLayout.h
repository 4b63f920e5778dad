// The list of open rooms, by region, and the panel in which favourite countries are chosen.
#pragma once
#include <string>

#include "engine/interface/Layout.h"
#include "engine/interface/Widgets.h"

namespace tovrik {

// ---- A room ----
struct RoomRowParts {
    Row* card;  // all of the row that is seen: it may slide and fade
    Image *frame, *flag, *friendMark, *modeBadge, *modeIcon, *prizeBadge, *coin, *lock;
    Label *host, *description, *mode, *prize, *players;
    Button *explainPrize, *join;
};
RoomRowParts AddRoomRow(Parent slot);  // fills it

// ---- A region ----
struct RegionTabParts {
    Button* button;
    Image *back, *pill;
    Label *name, *count;
};
RegionTabParts AddRegionTab(Parent regions);
// Two lines for several words, or where one line would be too small; never for half a word.
void FitRegionName(const RegionTabParts& tab, bool hasCount);

// ---- The panel ----
struct RoomBrowser {
    Rect* window;
    Label *title, *count, *empty;  // empty: why there are no rooms
    Button *countries, *submitCode, *quickMatch, *create, *close;
    Grid* regions;
    ScrollView* list;
    InputField* code;
};
constexpr float RoomListSpacing = 8;
RoomBrowser AddRoomBrowser(Parent canvas);

// ---- Countries ----
struct CountryParts {
    Button* button;
    Image *back, *flag;
    Label *code, *rank;
};
CountryParts AddCountry(Parent grid);
// A country without a flag gets the neutral one, faded.
void ShowFlag(Image* flag, const std::string& country, float faded);
struct CountryPanel {
    Rect* window;
    Label *title, *intro;
    Grid* countries;
    Button *clear, *close;
};
CountryPanel AddCountryPanel(Parent canvas);

}  // namespace tovrik
