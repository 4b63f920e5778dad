#include "ui/progression/CosmeticButton.h"

#include "backend/DiscordReward.h"
#include "backend/PlayerProgress.h"
#include "backend/ReferralReward.h"
#include "backend/RokiBucks.h"
#include "core/switches/MetaFeatures.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

void CosmeticButton::Created() {
    button->SetClick(picker.open);
    for (Event<>* event :
         {&RokiBucks::Changed, &DiscordReward::Changed, &ReferralReward::Changed, &MetaFeatures::Changed, picker.seen})
        OnUntilDestroyed(*event, [this] { Refresh(); });
    OnUntilDestroyed(PlayerProgress::LevelChanged, [this] { Refresh(); });
    Refresh();
}

void CosmeticButton::Refresh() {
    const bool isThere = MetaFeatures::Available() && picker.hasChoice();
    button->node->SetActive(isThere);
    Kit::SetBadge(button, isThere ? picker.countUnseen() : 0);
}

}  // namespace tovrik
