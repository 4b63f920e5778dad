// Erases the local save: once, when the released game first meets a save from before its release, and when the player
// deletes the account. The marks of the player's Discord link outlive it.
#pragma once
#include <string>
#include <string_view>

#include "engine/scene/Event.h"

namespace tovrik {

class SaveReset {
public:
    static constexpr std::string_view ReleaseDate = "2026-08-27";
    static constexpr std::string_view StampKey = "tovrik.reset.stamp";  // the release date at the last wipe
    static constexpr std::string_view PlaytestSeenKey = "tovrik.reset.playtestSeen";

    // A save without this stamp is from before the release. Tests may set another date, or none.
    static inline std::string ResetBefore{ReleaseDate};

    // At launch, before anything else reads the settings it would erase.
    static void ApplyReleaseRule();
    // For whatever learns the release channel. A device that moves from the playtest to the full game is wiped.
    static void NotifyChannel(bool isPlaytest);
    static void Wipe(const std::string& reason);  // the reason is for the log, in French

    // After each wipe. Whoever keeps a copy of stored lists in memory drops it here, or the next change would write it
    // back.
    static inline Event<> Happened;
    static void ResetState();
};

}  // namespace tovrik
