// The list of open rooms, by region, and the panel in which favourite countries are chosen.
#pragma once
#include <functional>
#include <string>

#include "engine/interface/Layout.h"
#include "engine/interface/Widgets.h"

namespace tovrik {

// ---- A room ----
enum class RoomState : std::uint8_t { Open, InProgress, OtherPlatform, Refused };
struct RoomRowLook {
    std::string host, description{};
    std::string country{};  // its code: "FR"
    std::string players;    // "3/5"
    int prize = 0;
    bool isVersus = false, isFriend = false;
    RoomState state = RoomState::Open;
    std::function<void()> pressed{}, explainPrize{};
};
Row* AddRoomRow(Parent list, const RoomRowLook& look);

// ---- A region ----
struct RegionTabLook {
    std::string name;
    int rooms = -1;  // below 0: nobody has looked yet
    bool isSelected = false;
    std::function<void()> chosen{};
};
Button* AddRegionTab(Parent regions, const RegionTabLook& look);

// ---- The panel ----
struct RoomBrowser {
    Rect* window;
    Label *title, *count, *empty;  // empty: why there are no rooms
    Button *countries, *submitCode, *quickMatch, *create, *close;
    Grid* regions;
    ScrollView* list;
    InputField* code;
};
RoomBrowser AddRoomBrowser(Parent canvas);

// ---- Countries ----
struct CountryLook {
    std::string country;  // "FR"
    int rank = 0;         // 0: not chosen
    std::function<void()> pressed{};
};
Button* AddCountry(Parent grid, const CountryLook& look);
struct CountryPanel {
    Rect* window;
    Label *title, *intro;
    Grid* countries;
    Button *clear, *close;
};
CountryPanel AddCountryPanel(Parent canvas);

}  // namespace tovrik
