#include <gtest/gtest.h>

#include "backend/RokiBucks.h"
#include "backend/ShopCatalog.h"
#include "engine/base/Json.h"
#include "engine/scene/World.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

struct Wallet : CleanProcess {
    World world;
    int changes = 0;
    Subscription heard;

    Wallet() {
        heard = RokiBucks::Changed.On([this] { ++changes; });
    }
};

TEST_F(Wallet, TellsOfWhatPlayersSee) {
    RokiBucks::Apply({.available = true, .open = true, .balance = 50, .earned = 80, .spent = 30});
    RokiBucks::Apply({.available = true, .open = true, .balance = 50, .earned = 90});
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(RokiBucks::LifetimeEarned(), 90);
    EXPECT_EQ(RokiBucks::LifetimeSpent(), 30);
    EXPECT_TRUE(RokiBucks::CanAfford(50));
    EXPECT_FALSE(RokiBucks::CanAfford(51));
    EXPECT_FALSE(RokiBucks::CanAfford(0));
    RokiBucks::Apply({.available = true, .open = true, .balance = -5});
    EXPECT_EQ(RokiBucks::Balance(), 0);
}

TEST_F(Wallet, KnowsWhatIsOwned) {
    const OwnedItem stars{"Aura", "aura_stars"}, volto{"ExclusiveSkin", "skin_volto"};
    RokiBucks::Apply({.available = true, .inventory = {{stars, volto, {"Aura", ""}, stars}}});
    EXPECT_EQ(RokiBucks::Owned().size(), 2u);
    EXPECT_TRUE(RokiBucks::Owns("Aura", "aura_stars"));
    EXPECT_FALSE(RokiBucks::Owns("aura", "aura_stars"));
    EXPECT_FALSE(RokiBucks::Owns("Aura", ""));

    RokiBucks::Apply({.available = true, .inventory = {{volto, stars}}});
    RokiBucks::Apply({.available = true});  // doesn't say what is owned
    EXPECT_EQ(changes, 1);
    RokiBucks::Apply({.available = true, .inventory = {{volto}}});
    EXPECT_EQ(changes, 2);
    EXPECT_FALSE(RokiBucks::Owns("Aura", "aura_stars"));
}

TEST_F(Wallet, AFailedReadChangesNothingThatIsKnown) {
    RokiBucks::MarkUnavailable();
    EXPECT_FALSE(RokiBucks::Resolved());
    RokiBucks::Apply({.available = true, .open = true});
    RokiBucks::MarkUnavailable();
    EXPECT_TRUE(RokiBucks::Available() && RokiBucks::Open());
}

struct Shop : Wallet {
    Shop() {
        const auto products = FromJsonText<std::vector<ShopProduct>>(R"([
            {"productId": "coins", "grantsRokiBucks": 500, "grantsItems": [{"itemType": "Aura", "itemId": "stars"}]},
            {"displayName": "nameless"},
            {"productId": "soon", "staging": true, "grantsItems": [{"itemType": "Aura", "itemId": "embers"}]},
            {"productId": "night", "productType": "bundle", "grantsItems": [{"itemType": "Aura", "itemId": "embers"}]},
            {"productId": "pair", "grantsItems": [{"itemType": "Aura", "itemId": "embers"},
                                                  {"itemType": "ExclusiveSkin", "itemId": "volto"}]},
            {"productId": "embers", "secondsLeft": 3600, "grantsItems": [{"itemType": "AURA", "itemId": "embers"}]}])");
        world.Update(10);
        ShopCatalog::Apply(products);
    }
};

TEST_F(Shop, FindsWhatSellsOneItem) {
    EXPECT_EQ(ShopCatalog::All().size(), 5u);    // without the nameless one
    EXPECT_EQ(ShopCatalog::Items().size(), 4u);  // without the coins
    const ShopProductRef embers = ShopCatalog::FindGranting("Aura", "embers");
    ASSERT_TRUE(embers);
    EXPECT_EQ(embers, ShopCatalog::Find("embers"));
    EXPECT_FALSE(ShopCatalog::FindGranting("Aura", "Embers"));
    EXPECT_FALSE(ShopCatalog::FindGranting("Aura", ""));
    EXPECT_FALSE(ShopCatalog::Find("Embers"));

    ShopCatalog::Apply(std::nullopt);
    EXPECT_TRUE(ShopCatalog::Find("embers"));
}

TEST_F(Shop, OffersRunOutByThePlayersClock) {
    EXPECT_EQ(ShopCatalog::Find("embers")->SecondsLeftNow(), 3600);
    world.Update(3000);
    EXPECT_EQ(ShopCatalog::Find("embers")->SecondsLeftNow(), 600);
    world.Update(3000);
    EXPECT_EQ(ShopCatalog::Find("embers")->SecondsLeftNow(), 0);
    EXPECT_EQ(ShopCatalog::Find("pair")->SecondsLeftNow(), -1);
}

TEST_F(Shop, KnowsWhatIsLeftToBuy) {
    RokiBucks::Apply({.inventory = {{{"Aura", "embers"}, {"Aura", "stars"}}}});
    EXPECT_TRUE(ShopCatalog::Find("pair")->OwnsAny());
    EXPECT_FALSE(ShopCatalog::Find("pair")->AlreadyOwned());
    EXPECT_TRUE(ShopCatalog::Find("night")->AlreadyOwned());
    EXPECT_FALSE(ShopCatalog::Find("coins")->AlreadyOwned());  // coins can be bought again
}

}  // namespace
}  // namespace tovrik
