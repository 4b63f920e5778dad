// The wheel of one game: all bonuses of the catalogue and a few of its sabotages. Every device draws the same ones from
// the game's seed, and later the same slot for each player of a round.
#pragma once
#include <cstdint>
#include <limits>
#include <vector>

#include "gameplay/WheelSlot.h"

namespace tovrik {

using WheelSlots = std::vector<WheelSlotRef>;

class WheelRound {
public:
    struct Draws {
        int huge = 1, classic = 2;  // sabotages of either tier; on a Halloween night one of them is of that night
    };
    static WheelRound Build(const WheelSlots& catalogue, std::int32_t seed, int playerCount, Draws draws,
                            bool isHalloween);

    const WheelSlots& Slots() const { return slots; }  // in the order of the catalogue
    int Count() const { return static_cast<int>(slots.size()); }
    bool IsUsable() const { return !slots.empty(); }
    WheelSlotRef SlotAt(int index) const { return At(slots, index); }  // none beyond the wheel
    int IndexOf(const WheelSlotRef& slot) const;                       // -1: not on it
    int PickIndex(float chance) const { return Pick(slots, chance); }
    float EffectiveChance(int index) const { return Share(slots, index); }

    // The same for any list of slots.
    static constexpr int Absent = std::numeric_limits<int>::max();
    static int IndexIn(const WheelSlots& catalogue, const WheelSlotRef& slot);  // Absent: behind all others
    static WheelSlotRef At(const WheelSlots& list, int index);
    static int Pick(const WheelSlots& list, float chance);  // by weight; -1 for an empty list
    static float Total(const WheelSlots& list);             // of the weights
    static float Share(const WheelSlots& list, int index);  // of the total weight, 0 to 1
    // Moves so many slots from the pool to `drawn`, or all there are.
    static void Draw(WheelSlots& pool, int count, std::int32_t seed, std::int32_t salt, WheelSlots& drawn);

private:
    WheelSlots slots;
};

}  // namespace tovrik
