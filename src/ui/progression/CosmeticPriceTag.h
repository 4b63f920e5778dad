// The button that sells what a picker shows: a coin and the price.
#pragma once
#include <functional>

#include "engine/interface/Widgets.h"

namespace tovrik {

struct CosmeticPriceTag {
    Button* button = nullptr;
    Label* label = nullptr;
    Image* coin = nullptr;

    static CosmeticPriceTag Build(Parent footer);
    // Hidden without a price or an action.
    void Apply(int price, std::function<void()> onBuy) const;
};

}  // namespace tovrik
