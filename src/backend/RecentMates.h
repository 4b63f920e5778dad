// Whom the player has met in games lately, as the backend tells. While it can't, RecentPlayers has this device's list.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "core/Moment.h"
#include "engine/scene/Event.h"

namespace tovrik {

struct ApiAnswer;

class RecentMates {
public:
    static constexpr double StaleSeconds = 60;

    struct Mate {
        std::string id, name;
        int games = 0;
        std::int64_t secondsAgoThen = 0;
        Moment receivedAt;
        std::int64_t SecondsAgo() const;
    };

    static const std::vector<Mate>& All() { return mates; }
    static bool Available() { return available; }  // the backend gave a list for this player
    static bool Resolved() { return resolved; }    // it was asked for this player, and answered or not
    static inline Event<> Changed;                 // after every answer, good or bad

    static void Refresh(bool force = false);  // asks, unless the list is fresh or on its way
    static void Invalidate() { loadedAt = {}; }
    static void ResetState();

private:
    static void Receive(const std::string& player, const ApiAnswer& answer);
    static inline std::vector<Mate> mates;
    static inline std::string loadedFor;  // the player whose list this is
    static inline Moment loadedAt;
    static inline bool isLoading = false, available = false, resolved = false;
};

}  // namespace tovrik
