// The penalty effects that the wheel, the round and the voice effects share. The numbers travel between devices.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace tovrik {

enum class MalusType : int {  // NOLINT(performance-enum-size): a peer's number is cast as it comes
    None = 0,
    Saturation = 1,
    PitchShift = 2,
    Cutouts = 3,
    Echo = 4,
    PartialMute = 5,
    BitCrush = 6,
    Crap = 7,
    Tremor = 8,
    Swap = 9,
    Autotune = 10,
    Reverb = 11,
    Possessed = 12,
    Screamer = 13,
    Banshee = 14,
    WitchCackle = 15,
};

// The member's name, as log lines and the wheel's settings have it; the number for a value outside the list.
std::string ToString(MalusType type);
std::optional<MalusType> MalusTypeNamed(std::string_view name);

// One penalty effect on a take.
struct MalusApplied {
    static constexpr int NoPartner = -1;
    MalusType type = MalusType::None;
    std::string saboteurPlayerId;  // who or what inflicted it: a player, "roue", "mode" or "dev"
    int partnerRank = NoPartner;   // for Swap: the rank of the player the take is exchanged with
    std::string partnerId;         // the same player, whom departures don't shift
    bool operator==(const MalusApplied&) const = default;
};

// One penalty effect that waits for a player's next take.
struct PendingMalus {
    MalusType type = MalusType::None;
    std::string partnerId;  // for Swap: the player the take is exchanged with
    bool operator==(const PendingMalus&) const = default;
};

}  // namespace tovrik
