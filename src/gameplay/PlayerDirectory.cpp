#include "gameplay/PlayerDirectory.h"

#include <algorithm>
#include <iterator>

#include "core/session/GameSession.h"
#include "networking/NetworkService.h"

namespace tovrik {

GameState& PlayerDirectory::Game() { return GameSession::Instance()->State(); }

const std::vector<TovrikPlayerRef>& PlayerDirectory::Roster() const {
    return network ? network->Players() : Game().Players();
}

int PlayerDirectory::RankOf(const std::string& playerId) const {
    const auto& roster = Roster();
    const auto found = std::ranges::find_if(roster, [&](const auto& entry) { return entry && entry->id == playerId; });
    return found == roster.end() ? -1 : static_cast<int>(found - roster.begin());
}

int PlayerDirectory::TokenOf(const TovrikPlayerRef& player) const {
    const int rank = RankOf(player);
    return network && rank >= 0 ? network->TokenOf(rank) : rank;
}

int PlayerDirectory::SeatOf(const TovrikPlayerRef& player) const {
    const auto seat = std::ranges::find(seats, player->id, [](const auto& one) { return one.second; });
    return seat == seats.end() ? TokenOf(player) : seat->first;
}

TovrikPlayerRef PlayerDirectory::OfSeat(int token) const {
    if (TovrikPlayerRef player = OfToken(token)) return player;
    const auto seat = seats.find(token);
    return seat == seats.end() ? nullptr : Game().FindPlayer(seat->second);
}

void PlayerDirectory::NoteSeats() {
    for (int rank = 0; network && rank < std::ssize(Roster()); ++rank)
        if (const TovrikPlayerRef& entry = Roster()[static_cast<std::size_t>(rank)];
            entry && Game().FindPlayer(entry->id))
            seats[network->TokenOf(rank)] = entry->id;
}

TovrikPlayerRef PlayerDirectory::AtRank(int rank) const {
    const auto& roster = Roster();
    if (rank < 0 || rank >= std::ssize(roster)) return nullptr;
    const TovrikPlayerRef& entry = roster[static_cast<std::size_t>(rank)];
    const TovrikPlayerRef player = entry ? Game().FindPlayer(entry->id) : nullptr;
    return player ? player : entry;
}

TovrikPlayerRef PlayerDirectory::OfToken(int token) const { return AtRank(network ? network->RankOf(token) : token); }

std::vector<TovrikPlayerRef> PlayerDirectory::ByRank() const {
    std::vector<TovrikPlayerRef> players;
    players.reserve(Roster().size());
    for (int rank = 0; rank < std::ssize(Roster()); ++rank) players.push_back(AtRank(rank));
    return players;
}

int PlayerDirectory::ConnectedCount() const {
    return static_cast<int>(std::ranges::count_if(Game().Players(), &TovrikPlayer::isConnected));
}

}  // namespace tovrik
