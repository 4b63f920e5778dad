/*
 * Decides whether the shop's bundle is on show and writes its countdown. Each call looks the
 * product up again. A negative time left stands for an offer without an end, which can still be
 * visible but gets an empty label.
 */
#include "core/switches/HalloweenOffer.h"

#include "core/switches/MetaFeatures.h"
#include "engine/base/Format.h"
#include "engine/base/Numbers.h"
#include "localization/Localized.h"

namespace tovrik {

bool HalloweenOffer::Visible() {
    const ShopProductRef product = Product();
    return MetaFeatures::Available() && product && product->priceRokiBucks > 0 && product->SecondsLeftNow() != 0 &&
           !product->OwnsAny();
}

std::string HalloweenOffer::TimeLeftLabel() {
    const ShopProductRef product = Product();
    return Format(product ? product->SecondsLeftNow() : -1);
}

std::string HalloweenOffer::Format(float seconds) {
    if (seconds < 0) return {};
    // 3725 s gives 01:02:05; 95000 s gives 1 day and 2 hours, the remaining minutes being dropped.
    constexpr std::int64_t hour = 3600, day = 24 * hour;
    const std::int64_t left = ToInt64(seconds);
    if (left < day) return tovrik::Format("{0:00}:{1:00}:{2:00}", left / hour, left % hour / 60, left % 60);
    return Localized::Format("offer.timerDays", left / day, left % day / hour);
}

}  // namespace tovrik
