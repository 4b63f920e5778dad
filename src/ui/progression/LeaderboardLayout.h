// How the leaderboard looks: a dark board with the season's best below one's own place.
#pragma once
#include "engine/interface/Widgets.h"
#include "ui/progression/LeaderboardRowUI.h"

namespace tovrik {

struct LeaderboardLook {
    static constexpr Vec2 Window{940, 940};
    struct Tab {
        Button* button;
        Image* picture;
        void Show(bool isChosen) const;
    };
    Tab world, country;
    Label *season, *status;  // the status lies over the list, in place of its rows
    LeaderboardRowUI* own;
    ScrollView* list;
    Button* close;
};
LeaderboardLook AddLeaderboard(Parent canvas);

}  // namespace tovrik
