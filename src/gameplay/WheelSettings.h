// The wheel between rounds as its makers set it up: every outcome that there is, how many sabotages a game gets, and
// how long each step takes.
#pragma once
#include <cstdint>
#include <memory>

#include "gameplay/WheelRound.h"

namespace tovrik {

struct WheelSettings;
using WheelSettingsRef = std::shared_ptr<const WheelSettings>;

struct WheelSettings {
    static constexpr const char* ResourcePath = "WheelSettings";
    static WheelSettingsRef Load();  // none when the game lacks it or it is broken: then there is no wheel

    WheelSlots slots;
    int hugePerGame = 1, classicPerGame = 2;  // sabotages drawn onto a game's wheel
    float spinSeconds = 3;
    float revealSeconds = 3;  // the result stays shown before targeting
    float targetSeconds = 4;  // to choose a victim, and for each wait for the others' choices
    bool showFeed = false;    // announce each outcome
    float feedIntervalSeconds = 0.7f;

    bool IsUsable() const { return !slots.empty(); }
    float TotalSeconds() const { return spinSeconds + revealSeconds + targetSeconds; }
    int MaxTakeScore() const;  // the highest that a take can reach with one bonus
    WheelRound BuildRound(std::int32_t seed, int playerCount, bool isHalloween) const {
        return WheelRound::Build(slots, seed, playerCount, {hugePerGame, classicPerGame}, isHalloween);
    }

    int PickIndex(float chance) const { return WheelRound::Pick(slots, chance); }
    WheelSlotRef SlotAt(int index) const { return WheelRound::At(slots, index); }
    float TotalChance() const { return WheelRound::Total(slots); }
    float EffectiveChance(int index) const { return WheelRound::Share(slots, index); }
    void NormalizeChances();  // so that they add up to 1

    template <class F> void Fields(F& f) {
        f("slots", slots);
        f("hugePerGame", hugePerGame);
        f("classicPerGame", classicPerGame);
        f("spinSeconds", spinSeconds);
        f("revealSeconds", revealSeconds);
        f("targetSeconds", targetSeconds);
        f("showFeed", showFeed);
        f("feedIntervalSeconds", feedIntervalSeconds);
    }
};

}  // namespace tovrik
