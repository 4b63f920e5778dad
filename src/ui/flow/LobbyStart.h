// When a game may begin, what the table still waits for, and the number that all of a game's luck grows from.
#pragma once
#include <cstdint>
#include <string>

namespace tovrik {

struct LobbyTable {
    int players = 0, minPlayers = 1, maxPlayers = 5;
    int chosenThemes = 0, plannedRounds = 5;
    int othersWaiting = 0;  // who haven't told which packs they have, or lack some
    bool isHost = true, teamsReady = true, lacksContent = false;
    bool isMigrating = false;  // the host has left, and the room looks for another
    std::string unreachable;   // the names of missing packs when none of them can be fetched

    bool CanStart() const;
    std::string Hint() const;  // what comes first, in the player's language
};

std::int32_t GameSeed(int players, double secondsSinceStart);

}  // namespace tovrik
