#include "ui/progression/SeasonRewardPrompt.h"

#include "backend/SeasonPass.h"
#include "backend/TovrikSeason.h"
#include "core/switches/MetaFeatures.h"
#include "ui/dialogs/PopupQueue.h"
#include "ui/progression/SeasonPassPanel.h"

namespace tovrik {

static PopupTurn Try() {
    if (!MetaFeatures::Resolved()) return PopupTurn::Wait;
    if (!MetaFeatures::Available()) return PopupTurn::Skip;
    if (!SeasonPass::Resolved()) return PopupTurn::Wait;
    if (!SeasonPass::Available() || !SeasonPassPanel::HasAnythingToClaim()) return PopupTurn::Skip;
    SeasonPassPanel::Show();
    return IsShown<SeasonPassPanel>() ? PopupTurn::Opened : PopupTurn::Skip;
}

void SeasonRewardPrompt::ShowIfDue() {
    if (const Ref<TovrikSeason> season = TovrikSeason::Instance()) season->Refresh();
    PopupQueue::Enqueue("recompenses du passe", &Try, &IsShown<SeasonPassPanel>);
}

}  // namespace tovrik
