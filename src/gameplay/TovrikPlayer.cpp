#include "gameplay/TovrikPlayer.h"

#include <algorithm>

namespace tovrik {

void TovrikPlayer::BecomeKnownAs(const TovrikPlayer& self) {
    id = self.id;
    displayName = self.displayName;
    avatarIndex = self.avatarIndex;
    revealAnimationIndex = self.revealAnimationIndex;
    auraIndex = self.auraIndex;
    level = self.level;
    isMobile = self.isMobile;
}

void TovrikPlayer::SetPendingMultiplier(float value) { pendingMultiplier = std::max(value, 0.1F); }

void TovrikPlayer::AddPendingMalus(MalusType type, const std::string& partnerId) {
    if (type != MalusType::None) pendingMaluses.push_back({type, partnerId});
}

bool TovrikPlayer::HasPendingMalus(MalusType type, const std::string& partnerId) const {
    return std::ranges::find(pendingMaluses, PendingMalus{type, partnerId}) != pendingMaluses.end();
}

void TovrikPlayer::ClearPending() {
    pendingMaluses.clear();
    pendingBonus = 0;
    pendingMultiplier = 1;
}

}  // namespace tovrik
