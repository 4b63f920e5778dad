/*
 * Computes two things from the wheel's slots: the top score a take can reach, and chances rescaled
 * to shares of their total.
 */
#include "gameplay/WheelSettings.h"

#include <algorithm>
#include <cmath>

#include "core/choices/LoadCatalog.h"
#include "engine/base/Numbers.h"

namespace tovrik {

WheelSettingsRef WheelSettings::Load() { return LoadCatalog<WheelSettings>(ResourcePath); }

int WheelSettings::MaxTakeScore() const {
    // A plain take counts 100, so 50 points give 150 and a multiplier of 2 gives 200; the larger
    // counts, never both.
    float highest = 100;
    for (const WheelSlotRef& slot : slots) {
        if (slot->effect == WheelEffect::BonusPoints)
            highest = std::max(highest, static_cast<float>(slot->points) + 100);
        if (slot->effect == WheelEffect::Multiplier) highest = std::max(highest, slot->multiplier * 100);
    }
    return ToInt32(std::ceil(highest));
}

void WheelSettings::NormalizeChances() {
    // Summed once before the loop, since replacing slots changes the sum.
    const float total = TotalChance();
    if (total <= 0) return;
    for (WheelSlotRef& slot : slots) {  // games that run keep the slots they have
        auto changed = std::make_shared<WheelSlot>(*slot);
        changed->chance = slot->Weight() / total;
        slot = std::move(changed);
    }
}

}  // namespace tovrik
