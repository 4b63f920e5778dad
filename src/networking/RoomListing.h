// One room of the browser.
#pragma once
#include <algorithm>
#include <string>

#include "gameplay/RoundPhase.h"

namespace tovrik {

struct RoomListing {
    RoomListing() = default;
    RoomListing(std::string code, std::string sessionName, std::string region, int playerCount, int maxPlayers,
                bool inProgress, std::string country, RoomMode mode, bool lockedHere)
        : code(std::move(code)),
          sessionName(std::move(sessionName)),
          region(std::move(region)),
          country(std::move(country)),
          mode(mode),
          playerCount(maxPlayers > 0 ? std::min(playerCount, maxPlayers) : playerCount),
          maxPlayers(maxPlayers),
          inProgress(inProgress),
          lockedHere(lockedHere) {}

    std::string code;         // what players type to join
    std::string sessionName;  // on the transport
    std::string region;
    std::string country;  // ISO code of the host; empty when unknown
    std::string hostId;   // the host's account; empty where no relay vouches for it
    RoomMode mode = RoomMode::Classic;
    int playerCount = 0;
    int maxPlayers = 0;
    bool inProgress = false;
    bool lockedHere = false;  // this device may not enter

    bool IsFull() const { return maxPlayers > 0 && playerCount >= maxPlayers; }
    bool CanJoin() const { return !inProgress && !lockedHere; }
};

}  // namespace tovrik
