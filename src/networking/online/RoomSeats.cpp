#include "networking/online/RoomSeats.h"

#include <algorithm>
#include <utility>

#include "gameplay/DevPlayerNames.h"

namespace tovrik {

namespace {

int PlaceOf(const auto& found, const auto& list) {
    return found == list.end() ? RoomSeats::Nobody : static_cast<int>(found - list.begin());
}

}  // namespace

int RoomSeats::SimulatedCount() const { return static_cast<int>(std::ranges::count_if(tokens, IsSimulated)); }

int RoomSeats::TokenOf(int rank) const {
    return rank >= 0 && rank < Count() ? tokens[static_cast<std::size_t>(rank)] : Nobody;
}

int RoomSeats::RankOf(int token) const { return PlaceOf(std::ranges::find(tokens, token), tokens); }

int RoomSeats::RankOfAccount(const std::string& accountId) const {
    return PlaceOf(std::ranges::find(players, accountId, &TovrikPlayer::id), players);
}

int RoomSeats::LocalRank() const { return PlaceOf(std::ranges::find(players, true, &TovrikPlayer::isLocal), players); }

void RoomSeats::Seat(TovrikPlayerRef player, int token) {
    player->seat = token;
    const auto at = std::ranges::upper_bound(tokens, token);
    players.insert(players.begin() + (at - tokens.begin()), std::move(player));
    tokens.insert(at, token);
    DressSimulated();
}

TovrikPlayerRef RoomSeats::SeatSimulated() {
    const int index = SimulatedCount();
    auto player = std::make_shared<TovrikPlayer>(std::string(DevPlayerNames::IdPrefix) + std::to_string(index),
                                                 DevPlayerNames::At(index), false, false);
    Seat(player, FirstSimulated + index);
    return player;
}

TovrikPlayerRef RoomSeats::TakeOut(int rank) {
    TovrikPlayerRef player = players[static_cast<std::size_t>(rank)];
    players.erase(players.begin() + rank);
    tokens.erase(tokens.begin() + rank);
    DressSimulated();
    return player;
}

std::vector<TovrikPlayerRef> RoomSeats::Clear() {
    tokens.clear();
    return std::exchange(players, {});
}

void RoomSeats::DressSimulated() {
    for (std::size_t rank = 0; rank < players.size(); ++rank)
        if (IsSimulated(tokens[rank])) players[rank]->avatarIndex = static_cast<int>(rank);
}

}  // namespace tovrik
