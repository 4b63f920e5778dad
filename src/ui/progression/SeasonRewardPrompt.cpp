#include "ui/progression/SeasonRewardPrompt.h"

#include "backend/SeasonPass.h"
#include "backend/TovrikSeason.h"
#include "core/switches/MetaFeatures.h"
#include "engine/interface/Pictures.h"
#include "engine/scene/World.h"
#include "ui/dialogs/PopupQueue.h"
#include "ui/progression/SeasonPassPanel.h"

namespace tovrik {

static PopupTurn Try(double& latest) {
    constexpr double mostSeconds = 2;  // for the rewards' pictures: without them, the panel would open half empty
    if (!MetaFeatures::Resolved()) return PopupTurn::Wait;
    if (!MetaFeatures::Available()) return PopupTurn::Skip;
    if (!SeasonPass::Resolved()) return PopupTurn::Wait;
    if (!SeasonPass::Available() || !SeasonPassPanel::HasAnythingToClaim()) return PopupTurn::Skip;
    if (latest < 0) latest = world->realTime + mostSeconds;
    if (!Pictures::AreAllThere() && world->realTime < latest) return PopupTurn::Wait;
    SeasonPassPanel::Show();
    return IsShown<SeasonPassPanel>() ? PopupTurn::Opened : PopupTurn::Skip;
}

void SeasonRewardPrompt::ShowIfDue() {
    if (const Ref<TovrikSeason> season = TovrikSeason::Instance()) season->Refresh();
    PopupQueue::Enqueue(
        "recompenses du passe", [latest = -1.0]() mutable { return Try(latest); }, &IsShown<SeasonPassPanel>);
}

}  // namespace tovrik
