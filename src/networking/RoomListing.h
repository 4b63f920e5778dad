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
        : Code(std::move(code)),
          SessionName(std::move(sessionName)),
          Region(std::move(region)),
          Country(std::move(country)),
          Mode(mode),
          PlayerCount(maxPlayers > 0 ? std::min(playerCount, maxPlayers) : playerCount),
          MaxPlayers(maxPlayers),
          InProgress(inProgress),
          LockedHere(lockedHere) {}

    std::string Code;         // what players type to join
    std::string SessionName;  // on the transport
    std::string Region;
    std::string Country;  // ISO code of the host; empty when unknown
    RoomMode Mode = RoomMode::Classic;
    int PlayerCount = 0;
    int MaxPlayers = 0;
    bool InProgress = false;
    bool LockedHere = false;  // this device may not enter

    bool IsFull() const { return MaxPlayers > 0 && PlayerCount >= MaxPlayers; }
    bool CanJoin() const { return !InProgress && !LockedHere; }
};

}  // namespace tovrik
