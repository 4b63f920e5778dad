#include "gameplay/WheelRound.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Numbers.h"
#include "gameplay/DeterministicDraw.h"

namespace tovrik {

namespace {
constexpr std::int32_t HalloweenSalt = 18'961, HugeSalt = 22'433, ClassicSalt = 11'325;
}

WheelRound WheelRound::Build(const WheelSlots& catalogue, std::int32_t seed, int playerCount, Draws draws,
                             bool isHalloween) {
    WheelRound round;
    WheelSlots huge, classic, halloween;
    for (const WheelSlotRef& slot : catalogue) {
        if (slot->minPlayers > playerCount || (slot->halloween && !slot->NeedsTarget())) continue;
        WheelSlots& pool = slot->halloween                 ? halloween
                           : !slot->NeedsTarget()          ? round.slots
                           : slot->tier == MalusTier::Huge ? huge
                                                           : classic;
        pool.push_back(slot);
    }
    if (isHalloween && !halloween.empty()) {
        Draw(halloween, 1, seed, HalloweenSalt, round.slots);
        if (draws.classic > 0) {
            --draws.classic;
        } else if (draws.huge > 0) {
            --draws.huge;
        }
    }
    Draw(huge, draws.huge, seed, HugeSalt, round.slots);
    Draw(classic, draws.classic, seed, ClassicSalt, round.slots);
    std::ranges::sort(round.slots, {}, [&](const WheelSlotRef& slot) { return IndexIn(catalogue, slot); });
    return round;
}

void WheelRound::Draw(WheelSlots& pool, int count, std::int32_t seed, std::int32_t salt, WheelSlots& drawn) {
    for (int i = 0; i < count && !pool.empty(); ++i) {
        const auto chosen = pool.begin() + DeterministicDraw::Index(seed, salt, i, static_cast<int>(pool.size()));
        drawn.push_back(*chosen);
        pool.erase(chosen);
    }
}

int WheelRound::Pick(const WheelSlots& list, float chance) {
    const int last = static_cast<int>(list.size()) - 1;
    if (last < 0) return -1;
    const float total = Total(list);
    if (total <= 0) return std::clamp(ToInt32(std::floor(static_cast<float>(last + 1) * chance)), 0, last);
    float remaining = total * std::clamp(chance, 0.0f, 1.0f);
    for (int i = 0; i < last; ++i) {
        remaining -= list[static_cast<std::size_t>(i)]->Weight();
        if (remaining < 0) return i;
    }
    return last;
}

float WheelRound::Total(const WheelSlots& list) {
    float total = 0;
    for (const WheelSlotRef& slot : list) total += slot->Weight();
    return total;
}

float WheelRound::Share(const WheelSlots& list, int index) {
    const WheelSlotRef slot = At(list, index);
    const float total = Total(list);
    return slot && total > 0 ? slot->Weight() / total : 0;
}

WheelSlotRef WheelRound::At(const WheelSlots& list, int index) {
    return index >= 0 && index < static_cast<int>(list.size()) ? list[static_cast<std::size_t>(index)] : nullptr;
}

int WheelRound::IndexOf(const WheelSlotRef& slot) const {
    const int index = IndexIn(slots, slot);
    return index == Absent ? -1 : index;
}

int WheelRound::IndexIn(const WheelSlots& catalogue, const WheelSlotRef& slot) {
    const auto found = std::ranges::find(catalogue, slot);
    return found == catalogue.end() ? Absent : static_cast<int>(found - catalogue.begin());
}

}  // namespace tovrik
