// The shop's bundle that is sold while the Halloween event lasts.
#pragma once
#include <string>
#include <string_view>

#include "backend/ShopCatalog.h"

namespace tovrik {

class HalloweenOffer {
public:
    static constexpr std::string_view ProductId = "halloween_bundle";

    static ShopProductRef Product() { return ShopCatalog::Find(ProductId); }  // may be none
    static bool Visible();                     // it can be bought now, and the player owns nothing of it
    static std::string TimeLeftLabel();        // empty for an offer without an end
    static std::string Format(float seconds);  // a countdown; empty below 0
};

}  // namespace tovrik
