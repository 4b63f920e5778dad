// RokiBucksCoinBurst: coins that fly from one place of the interface to another.
#pragma once
#include <functional>

#include "engine/interface/Rect.h"

namespace tovrik {

struct RokiBucksCoinBurst {
    static constexpr int MaxCoins = 8, RokiBucksPerCoin = 150;
    static constexpr double FlightSeconds = 0.55, StaggerSeconds = 0.06;
    static constexpr float CoinSize = 46;

    // Above all that lies in `root`. `onEachArrival` is called as each coin lands, unless `root` is gone by then.
    static void Play(Rect* root, const Rect* from, const Rect* to, int amount,
                     const std::function<void()>& onEachArrival, bool playSound);
};

}  // namespace tovrik
