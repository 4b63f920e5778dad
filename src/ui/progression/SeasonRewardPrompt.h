// Opens the season pass by itself, in the menu, when rewards wait there.
#pragma once

namespace tovrik {

struct SeasonRewardPrompt {
    static void ShowIfDue();  // once it is its turn
};

}  // namespace tovrik
