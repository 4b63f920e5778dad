#include "ui/progression/SeasonPassButton.h"

#include <algorithm>

#include "backend/SeasonPass.h"
#include "backend/TovrikSeason.h"
#include "core/session/GameSession.h"
#include "core/switches/MetaFeatures.h"
#include "localization/Localized.h"
#include "localization/LocalizedLabel.h"
#include "ui/progression/SeasonPassPanel.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

static void ReadSeason() {
    if (const Ref<TovrikSeason> season = TovrikSeason::Instance()) season->Refresh();
}

void SeasonPassButton::Created() {
    if (auto* caption = button->node->Find<LocalizedLabel>(In::Children, WithInactive)) caption->key.clear();
    button->SetClick(&SeasonPassPanel::Show);
    OnUntilDestroyed(SeasonPass::Changed, [this] { Refresh(); });
    OnUntilDestroyed(Localized::LocaleChanged, [this] { Refresh(); });
    OnUntilDestroyed(GameSession::LocalIdentityChanged, &ReadSeason);
    OnUntilDestroyed(MetaFeatures::Changed, [this] {
        Refresh();
        ReadSeason();
    });
    Refresh();
    ReadSeason();
}

void SeasonPassButton::Refresh() {
    const bool isShown = MetaFeatures::Available() && SeasonPass::Resolved() && SeasonPass::Available();
    button->node->SetActive(isShown);
    if (!isShown) return;
    Kit::SetCaption(button, Localized::Format("pass.level", SeasonPass::Level()));
    Kit::SetBadge(button, static_cast<int>(std::ranges::count_if(SeasonPass::Rewards(), [](const SeasonReward& reward) {
                      return SeasonPass::CanClaim(reward.tier, reward.premium);
                  })));
    SeasonPassPanel::LoadPictures();
}

}  // namespace tovrik
