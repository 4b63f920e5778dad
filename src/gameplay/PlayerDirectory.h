// Who is who in a game: every way from an id, a rank or a token to one of its players. Ranks are places in the roster
// and shift when somebody leaves; tokens name connections, and no room gives one twice; ids stay.
#pragma once
#include <string>
#include <vector>

#include "gameplay/GameState.h"

namespace tovrik {

class INetworkService;

class PlayerDirectory {
public:
    INetworkService* network = nullptr;  // none for whoever is in no room

    static GameState& Game();
    const std::vector<TovrikPlayerRef>& Roster() const;  // the room's; without a network the game's own players
    int RankOf(const std::string& playerId) const;       // -1: not in the roster
    int RankOf(const TovrikPlayerRef& player) const { return player ? RankOf(player->id) : -1; }
    int TokenOf(const TovrikPlayerRef& player) const;

    // By the token with which a player came: also for who has left, or is not back yet after a change of host.
    int SeatOf(const TovrikPlayerRef& player) const;
    TovrikPlayerRef OfSeat(int token) const;

    // The game's own object: the roster's may be a newer one of the same player, whose score nobody reads.
    TovrikPlayerRef AtRank(int rank) const;  // none outside the roster
    TovrikPlayerRef OfToken(int token) const;
    std::vector<TovrikPlayerRef> ByRank() const;
    int ConnectedCount() const;
};

}  // namespace tovrik
