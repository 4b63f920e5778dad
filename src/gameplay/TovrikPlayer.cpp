#include "gameplay/TovrikPlayer.h"

#include <algorithm>

namespace tovrik {

void TovrikPlayer::SetPendingMultiplier(float value) { pendingMultiplier = std::max(value, 0.1F); }

void TovrikPlayer::AddPendingMalus(MalusType type, int partnerRank) {
    if (type != MalusType::None) pendingMaluses.push_back({type, partnerRank});
}

bool TovrikPlayer::HasPendingMalus(MalusType type, int partnerRank) const {
    return std::ranges::find(pendingMaluses, PendingMalus{type, partnerRank}) != pendingMaluses.end();
}

void TovrikPlayer::ClearPending() {
    pendingMaluses.clear();
    pendingBonus = 0;
    pendingMultiplier = 1;
}

}  // namespace tovrik
