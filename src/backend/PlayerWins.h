// How often players have won, and their place in the world or in their country.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/Event.h"

namespace tovrik {

struct ApiAnswer;

class PlayerWins {
public:
    static constexpr double TimeoutSeconds = 5;

    struct Place {
        int rank = 0;
        std::string country;  // empty: the rank is the world's
        bool operator==(const Place&) const = default;
    };

    // Simulated players and those whose own id isn't known yet are left out.
    static void Request(const std::vector<std::string>& playerIds, bool versus);
    static inline Event<> Changed;  // after every answer, good or bad

    static int Get(const std::string& playerId, bool versus);  // 0 when unknown
    // True after any answer about the player: one that failed counts as no wins, so that nobody waits for ever.
    static bool Knows(const std::string& playerId, bool versus);
    static std::optional<Place> TryGetRank(const std::string& playerId);  // the world's if there is one

    static const char* ModeName(bool versus) { return versus ? "versus" : "classic"; }
    static std::string Key(const std::string& mode, const std::string& playerId) { return mode + "|" + playerId; }
    static void ResetState();  // first phase of the launch

private:
    static void Receive(const ApiAnswer& answer, const std::vector<std::string>& ids, const std::string& mode);

    struct Ranks {
        int world = 0, country = 0;  // 0: none
        std::string iso;
    };
    static inline std::map<std::string, int> wins;     // by Key
    static inline std::map<std::string, Ranks> ranks;  // by player
    static inline std::set<std::string> pending;       // modes with the ids that were asked for
};

}  // namespace tovrik
