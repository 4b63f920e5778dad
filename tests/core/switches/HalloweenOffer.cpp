#include "core/switches/HalloweenOffer.h"

#include "core/switches/MetaFeatures.h"
#include "engine/scene/World.h"
#include "localization/Localized.h"
#include "tests/Fixtures.h"

namespace tovrik {

struct HalloweenOfferTest : CleanProcess {
    HalloweenOfferTest() { Reset(); }
    ~HalloweenOfferTest() override { Reset(); }
    static void Reset() {
        MetaFeatures::ResetState();
        ShopCatalog::ResetState();
        RokiBucks::ResetState();
    }
    World w;
};

TEST_F(HalloweenOfferTest, CountsDown) {
    const struct {
        float seconds;
        std::string text;
    } cases[] = {{59.9F, "00:00:59"},
                 {3600, "01:00:00"},
                 {86'399.5F, "23:59:59"},
                 {86'400, Localized::Format("offer.timerDays", 1, 0)},
                 {90'061, Localized::Format("offer.timerDays", 1, 1)},
                 {-1, ""}};
    for (const auto& one : cases) EXPECT_EQ(HalloweenOffer::Format(one.seconds), one.text);
}

TEST_F(HalloweenOfferTest, IsShownWhileItCanBeBought) {
    const ShopProduct bundle{
        .productId = "halloween_bundle", .priceRokiBucks = 500, .grantsItems = {{"skin", "witch"}, {"aura", "bats"}}};
    const auto isVisibleAs = [](const ShopProduct& product) {
        ShopCatalog::Apply(std::vector{product});
        return HalloweenOffer::Visible();
    };
    EXPECT_FALSE(isVisibleAs(bundle));
    MetaFeatures::Apply(true);
    EXPECT_TRUE(isVisibleAs(bundle));
    EXPECT_EQ(HalloweenOffer::TimeLeftLabel(), "");

    ShopProduct free = bundle, timed = bundle;
    free.priceRokiBucks = 0;
    timed.secondsLeft = 60;
    EXPECT_FALSE(isVisibleAs(free));
    EXPECT_TRUE(isVisibleAs(timed));
    EXPECT_EQ(HalloweenOffer::TimeLeftLabel(), "00:01:00");
    w.Update(61);
    EXPECT_FALSE(HalloweenOffer::Visible());

    RokiBucks::Apply({.available = true, .open = true, .inventory = std::vector<OwnedItem>{{"aura", "bats"}}});
    EXPECT_FALSE(isVisibleAs(bundle));
}

}  // namespace tovrik
