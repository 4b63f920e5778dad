#include "backend/ShopCatalog.h"

#include <algorithm>

#include "engine/base/Text.h"

namespace tovrik {

namespace {

bool IsOwned(const ShopGrant& grant) { return RokiBucks::Owns(grant.itemType, grant.itemId); }

}  // namespace

bool ShopProduct::IsBundle() const { return EqualsIgnoreCase(productType, "Bundle") || grantsItems.size() > 1; }

float ShopProduct::SecondsLeftNow() const {
    if (secondsLeft <= 0) return -1;
    return static_cast<float>(std::max(0.0, secondsLeft - receivedAt.SecondsAgo()));
}

bool ShopProduct::OwnsAny() const { return std::ranges::any_of(grantsItems, IsOwned); }

bool ShopProduct::AlreadyOwned() const {
    return grantsRokiBucks <= 0 && !grantsItems.empty() && std::ranges::all_of(grantsItems, IsOwned);
}

void ShopCatalog::Apply(const std::optional<std::vector<ShopProduct>>& products) {
    if (!products) return;
    all.clear();
    items.clear();
    for (const ShopProduct& product : *products) {
        if (product.productId.empty()) continue;
        auto received = std::make_shared<ShopProduct>(product);
        received->receivedAt = Moment::Now();
        all.push_back(received);
        if (product.grantsRokiBucks <= 0) items.push_back(received);
    }
    resolved = true;
    Changed.Raise();
}

ShopProductRef ShopCatalog::Find(std::string_view productId) {
    const auto found =
        std::ranges::find_if(all, [&](const ShopProductRef& product) { return product->productId == productId; });
    return found == all.end() ? nullptr : *found;
}

ShopProductRef ShopCatalog::FindGranting(std::string_view itemType, std::string_view itemId) {
    if (itemType.empty() || itemId.empty()) return nullptr;
    const auto found = std::ranges::find_if(all, [&](const ShopProductRef& product) {
        return !product->staging && !product->IsBundle() &&
               std::ranges::any_of(product->grantsItems, [&](const ShopGrant& grant) {
                   return EqualsIgnoreCase(grant.itemType, itemType) && grant.itemId == itemId;
               });
    });
    return found == all.end() ? nullptr : *found;
}

void ShopCatalog::ResetState() {
    all.clear();
    items.clear();
    resolved = false;
    Changed.Clear();
}

}  // namespace tovrik
