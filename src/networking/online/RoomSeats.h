// Who sits at a room's table, in the order of their tokens: those are the ids that the relay gives. A rank is a place
// in that order. Players whom a developer simulates have the largest tokens, and so sit behind the others.
#pragma once
#include <string>
#include <vector>

#include "gameplay/TovrikPlayer.h"

namespace tovrik {

class RoomSeats {
public:
    static constexpr int Nobody = -1;
    static bool IsSimulated(int token) { return token >= FirstSimulated; }

    const std::vector<TovrikPlayerRef>& Players() const { return players; }
    const TovrikPlayerRef& operator[](int rank) const { return players[static_cast<std::size_t>(rank)]; }
    int Count() const { return static_cast<int>(players.size()); }
    int SimulatedCount() const;

    // Nobody for what matches no player
    int TokenOf(int rank) const;
    int RankOf(int token) const;
    int RankOfAccount(const std::string& accountId) const;
    int LocalRank() const;

    void Seat(TovrikPlayerRef player, int token);
    TovrikPlayerRef SeatSimulated();
    TovrikPlayerRef TakeOut(int rank);
    std::vector<TovrikPlayerRef> Clear();  // those who sat there

private:
    static constexpr int FirstSimulated = 2'147'483'547;
    void DressSimulated();

    std::vector<TovrikPlayerRef> players;
};

}  // namespace tovrik
