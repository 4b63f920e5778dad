// The packs by players that the backend puts forward today, and whether the player has looked at them.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/Moment.h"
#include "engine/scene/Event.h"

namespace tovrik {

struct DailyThemePick;

class DailyThemes {
public:
    static constexpr double StaleSeconds = 300;
    static constexpr const char* SeenKey = "tovrik.daily.seen";  // the last day whose selection was seen

    static const std::vector<std::string>& Ids() { return ids; }  // in the backend's order
    static const std::string& Day() { return day; }               // in UTC, "yyyy-MM-dd"; empty before the first answer
    static bool Loaded() { return loadedAt.HasBeen(); }
    static bool Available() { return !ids.empty(); }
    static inline Event<> Changed;  // a selection has come

    static void Refresh(bool force = false);  // asks the backend, unless today's is fresh or on its way
    static std::string UtcDay();              // today

    static int Unseen();  // how many are new to the player
    static void MarkSeen();
    static void ForgetSeen();
    static void ResetState();

private:
    static void Receive(const std::optional<DailyThemePick>& pick);
    static inline std::vector<std::string> ids;
    static inline std::string day;
    static inline bool isLoading = false;
    static inline Moment loadedAt;
};

}  // namespace tovrik
