// What the shop sells for RokiBucks, as the backend last told.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "backend/RokiBucks.h"
#include "core/Moment.h"
#include "engine/scene/Event.h"

namespace tovrik {

using ShopGrant = OwnedItem;  // an item that a product brings

struct ShopProduct {
    std::string productId, displayName;
    std::string productType;  // "Bundle", or anything else
    int priceRokiBucks = 0;   // 0 or less: not for sale
    int grantsRokiBucks = 0;  // above 0: it sells currency, not items
    std::vector<ShopGrant> grantsItems;
    bool staging = false;                   // being prepared: never offered
    int secondsLeft = 0, comparePrice = 0;  // 0 or less: not timed; the former price, if above this one
    Moment receivedAt;

    template <class F> void Fields(F& f) {
        f("productId", productId);
        f("displayName", displayName);
        f("productType", productType);
        f("priceRokiBucks", priceRokiBucks);
        f("grantsRokiBucks", grantsRokiBucks);
        f("grantsItems", grantsItems);
        f("staging", staging);
        f("secondsLeft", secondsLeft);
        f("comparePrice", comparePrice);
    }

    bool IsBundle() const;
    float SecondsLeftNow() const;  // -1: not timed
    bool OwnsAny() const;          // of its items
    bool AlreadyOwned() const;     // all of them: nothing is left to buy
};
using ShopProductRef = std::shared_ptr<const ShopProduct>;

class ShopCatalog {
public:
    static const std::vector<ShopProductRef>& All() { return all; }
    static const std::vector<ShopProductRef>& Items() { return items; }  // without those that sell currency
    static bool Resolved() { return resolved; }
    static inline Event<> Changed;  // a catalogue has come, whether or not it differs

    static void Apply(const std::optional<std::vector<ShopProduct>>& products);  // none: nothing changes
    static ShopProductRef Find(std::string_view productId);
    static ShopProductRef FindGranting(std::string_view itemType, std::string_view itemId);  // on its own, on sale now
    static void ResetState();

private:
    static inline std::vector<ShopProductRef> all, items;
    static inline bool resolved = false;
};

}  // namespace tovrik
