// The host's choices for a table, kept on the device, so that a host finds the last table again.
#pragma once
#include <array>
#include <span>
#include <string_view>

#include "engine/scene/Event.h"
#include "gameplay/TableRules.h"

namespace tovrik {

class TableSettings {
public:
    static constexpr std::string_view RoundsKey = "tovrik.table.rounds";
    static constexpr std::string_view WheelKey = "tovrik.table.wheel";
    static constexpr std::string_view AlongKey = "tovrik.table.along";
    static constexpr std::string_view ShuffleKey = "tovrik.table.shuffle";
    static constexpr std::string_view HalloweenKey = "tovrik.table.halloween";
    static constexpr std::array<int, 4> RoundChoices{3, 5, 7, 10};

    static inline Event<> Changed;  // after every stored change

    static int RoundCount();
    static void SetRoundCount(int rounds);  // stores the nearest choice
    static bool WheelEnabled();
    static void SetWheelEnabled(bool on);
    static bool SoundWhileRecording();
    static void SetSoundWhileRecording(bool on);
    static bool ShuffleOrder();
    static void SetShuffleOrder(bool on);
    static bool HalloweenEnabled();
    static void SetHalloweenEnabled(bool on);

    static int EffectiveRoundCount();  // the host's during a networked game
    static TableRules Current();

    static int MinThemesFor(int roundCount);
    static int Next(std::span<const int> choices, int current);   // the choice after it, over and over
    static int Nearest(std::span<const int> choices, int value);  // of two equally near ones the earlier
};

}  // namespace tovrik
