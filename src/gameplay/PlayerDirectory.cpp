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
    return player->seat < 0 ? TokenOf(player) : player->seat;
}

TovrikPlayerRef PlayerDirectory::OfSeat(int token) const {
    if (TovrikPlayerRef player = OfToken(token)) return player;
    const auto player = std::ranges::find(Game().Players(), token, &TovrikPlayer::seat);
    return token < 0 || player == Game().Players().end() ? nullptr : *player;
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
