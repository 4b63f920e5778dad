#include "backend/ReferralReward.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"

namespace tovrik {

bool ReferralReward::Unlocked() { return Settings::GetInt(UnlockedKey) == 1; }
std::string ReferralReward::PendingFriend() { return Settings::GetText(PendingKey); }

void ReferralReward::ApplyServerState(bool unlocked, const std::string& pendingFriend) {
    if (unlocked == Unlocked() && pendingFriend == PendingFriend()) return;
    if (unlocked) Settings::SetInt(UnlockedKey, 1);
    Settings::SetText(PendingKey, pendingFriend);
    Settings::Save();
    Log::Info(Format("[Parrainage] Etat serveur : gagne={0}, ", Unlocked()) + "en attente='" +
              (pendingFriend.empty() ? "aucun" : pendingFriend) + "'.");
    Changed.Raise();
}

void ReferralReward::MarkInviteSent(const std::string& friendId) {
    Settings::SetText(PendingKey, friendId);
    Settings::Save();
    Changed.Raise();
}

void ReferralReward::Forget() {
    Settings::Delete(UnlockedKey);
    Settings::Delete(PendingKey);
    Settings::Save();
    Log::Info("[Parrainage] Progression oubliee. Remettre aussi referral_unlocked a 0 en base.");
    Changed.Raise();
}

}  // namespace tovrik
