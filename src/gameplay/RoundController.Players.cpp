#include "gameplay/RoundController.h"

#include <algorithm>

#include "gameplay/DeterministicDraw.h"
#include "gameplay/DevPlayerNames.h"

namespace tovrik {

const std::vector<TovrikPlayerRef>& RoundController::Roster() const {
    return network ? network->Players() : State().Players();
}

int RoundController::IndexOfId(const std::string& playerId) const {
    const auto& roster = Roster();
    const auto found = std::ranges::find_if(roster, [&](const auto& entry) { return entry && entry->id == playerId; });
    return found == roster.end() ? -1 : static_cast<int>(found - roster.begin());
}

int RoundController::IndexOfPlayer(const TovrikPlayerRef& player) const { return player ? IndexOfId(player->id) : -1; }

int RoundController::TokenOfPlayer(const TovrikPlayerRef& player) const {
    const int rank = IndexOfPlayer(player);
    return network && rank >= 0 ? network->TokenOf(rank) : rank;
}

int RoundController::RankOfToken(int token) const { return network ? network->RankOf(token) : token; }

TovrikPlayerRef RoundController::PlayerAtRank(int rank) const {
    const auto& roster = Roster();
    if (rank < 0 || rank >= static_cast<int>(roster.size())) return nullptr;
    const TovrikPlayerRef& entry = roster[static_cast<std::size_t>(rank)];
    const TovrikPlayerRef player = entry ? State().FindPlayer(entry->id) : nullptr;
    return player ? player : entry;
}

bool RoundController::IsSimulated(const std::string& playerId) const {
    return simulatedIds.contains(playerId) || DevPlayerNames::IsSimulated(playerId);
}

int RoundController::ConnectedPlayerCount() const {
    return static_cast<int>(std::ranges::count_if(State().Players(), &TovrikPlayer::isConnected));
}

int RoundController::RankOf(const TovrikPlayerRef& player) const { return std::max(IndexOfPlayer(player), 0); }

float RoundController::Chance(std::int32_t seed, int round, int playerIndex) {
    return DeterministicDraw::Chance(seed, round, playerIndex);
}

float RoundController::SharedDraw(std::int32_t salt, const TovrikPlayerRef& player, int round) const {
    return Chance(salt ^ State().Seed(), round, RankOf(player));
}

}  // namespace tovrik
