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

int RoomSeats::SimulatedCount() const {
    return static_cast<int>(std::ranges::count_if(players, IsSimulated, &TovrikPlayer::seat));
}

int RoomSeats::TokenOf(int rank) const {
    return rank >= 0 && rank < Count() ? players[static_cast<std::size_t>(rank)]->seat : Nobody;
}

int RoomSeats::RankOf(int token) const {
    return PlaceOf(std::ranges::find(players, token, &TovrikPlayer::seat), players);
}

int RoomSeats::RankOfAccount(const std::string& accountId) const {
    return PlaceOf(std::ranges::find(players, accountId, &TovrikPlayer::id), players);
}

int RoomSeats::LocalRank() const { return PlaceOf(std::ranges::find(players, true, &TovrikPlayer::isLocal), players); }

void RoomSeats::Seat(TovrikPlayerRef player, int token) {
    player->seat = token;
    players.insert(std::ranges::upper_bound(players, token, {}, &TovrikPlayer::seat), std::move(player));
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
    DressSimulated();
    return player;
}

std::vector<TovrikPlayerRef> RoomSeats::Clear() { return std::exchange(players, {}); }

void RoomSeats::DressSimulated() {
    for (std::size_t rank = 0; rank < players.size(); ++rank)
        if (IsSimulated(players[rank]->seat)) players[rank]->avatarIndex = static_cast<int>(rank);
}

}  // namespace tovrik
