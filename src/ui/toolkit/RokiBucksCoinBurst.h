// RokiBucksCoinBurst: coins that fly from one place of the interface to another.
#pragma once
#include <functional>

#include "engine/interface/Rect.h"

namespace tovrik {

struct RokiBucksCoinBurst {
    static constexpr int MaxCoins = 8, RokiBucksPerCoin = 150, SortingOrder = 29990;
    static constexpr double FlightSeconds = 0.55, StaggerSeconds = 0.06;
    static constexpr float CoinSize = 46;

    // Above every panel, for as long as `root` is there. `onEachArrival` is called as each coin lands.
    static void Play(Rect* root, const Rect* from, const Rect* to, int amount,
                     const std::function<void()>& onEachArrival, bool playSound);
};

}  // namespace tovrik
