// Wallet and shop.
#include <algorithm>

#include "services/backend/Money.h"
#include "services/backend/Operations.h"
#include "services/backend/Season.h"

namespace tovrik::standin {

namespace {

bool IsOpen(Call& call) { return call.store.IsOn("meta_open"); }

// The products as they are sold now: the pass is that of the running season, and a timed offer comes back as soon as it
// has run out, since nobody is here to make the next one.
Record ProductsNow(Call& call) {
    const std::string pass = PassItemId(SeasonAt(call.store.content, call.Now()));
    Record products = call.store.content.shop.at("products");
    for (Record& product : products) {
        product.emplace("productType", "Item");
        product.emplace("grantsRokiBucks", 0);
        product.emplace("staging", false);
        product.emplace("comparePrice", 0);
        const std::int64_t offerSeconds = product.value("offerSeconds", std::int64_t{0});
        product.erase("offerSeconds");
        product["secondsLeft"] = offerSeconds > 0 ? offerSeconds - call.Now() % offerSeconds : 0;
        for (Record& item : product.at("grantsItems"))
            if (item.at("itemType") == PassItemType) item["itemId"] = pass;
    }
    return products;
}

}  // namespace

Answer GetWallet(Call& call) {
    RefundForgottenStakes(call);
    const Wallet wallet = WalletOf(call.store, call.player);
    return Record{{"success", true},
                  {"available", true},
                  {"open", IsOpen(call)},
                  {"balance", wallet.balance},
                  {"earned", wallet.earned},
                  {"spent", wallet.spent},
                  {"inventory", InventoryOf(call.store, call.player)}};
}

Answer GetShop(Call& call) {
    return Record{{"success", true},
                  {"available", true},
                  {"open", IsOpen(call)},
                  {"balance", BalanceOf(call.store, call.player)},
                  {"inventory", InventoryOf(call.store, call.player)},
                  {"products", ProductsNow(call)}};
}

Answer SpendRokiBucks(Call& call) {
    const int balance = BalanceOf(call.store, call.player);
    const auto refuse = [&](Record why) {
        why.update({{"success", false}, {"open", IsOpen(call)}, {"balance", balance}, {"spent", 0}});
        return why;
    };
    if (!IsOpen(call)) return refuse({{"message", "The shop is closed"}});

    const std::string id = call.Text("productId");
    const Record products = ProductsNow(call);
    const auto product =
        std::ranges::find_if(products, [&](const Record& candidate) { return candidate.at("productId") == id; });
    if (product == products.end() || product->at("staging") == true || product->at("priceRokiBucks").get<int>() <= 0)
        return refuse({{"message", "Not for sale"}});

    const Record& items = product->at("grantsItems");
    const auto isOwned = [&](const Record& item) {
        return Owns(call.store, call.player, item.at("itemType").get<std::string>(),
                    item.at("itemId").get<std::string>());
    };
    if (std::ranges::all_of(items, isOwned)) return refuse({{"owned", true}, {"message", "Already owned"}});
    const int price = product->at("priceRokiBucks");
    if (balance < price) return refuse({{"insufficient", true}, {"message", "Not enough RokiBucks"}});

    std::string reference = id;
    for (const Record& item : items) reference += "/" + item.at("itemId").get<std::string>();
    if (!Book(call.store, call.player, {.reason = "purchase", .reference = reference, .amount = -price}))
        return refuse({{"owned", true}, {"message", "Already bought"}});
    for (const Record& item : items)
        Grant(call.store, call.player, item.at("itemType").get<std::string>(), item.at("itemId").get<std::string>());
    return Record{{"success", true}, {"open", true}, {"balance", balance - price}, {"spent", price}};
}

}  // namespace tovrik::standin
