#include "ui/progression/LeaderboardButton.h"

#include "backend/PlayerWins.h"
#include "backend/SeasonPass.h"
#include "core/session/GameSession.h"
#include "core/switches/MetaFeatures.h"
#include "ui/progression/LeaderboardPanel.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

void LeaderboardButton::Created() {
    rank = Kit::AddChip(button, "Rank", {.colour = Look::Cherry, .size = 24},
                        {.at = {.anchorMin = Align::TopRight, .anchorMax = Align::TopRight, .position = {-14, -8}},
                         .ignoreLayout = true,
                         .blocksPointers = false});
    button->SetClick(&LeaderboardPanel::Show);
    OnUntilDestroyed(SeasonPass::Changed, [this] { Refresh(); });
    OnUntilDestroyed(MetaFeatures::Changed, [this] { Refresh(); });
    OnUntilDestroyed(PlayerWins::Changed, [this] { ShowRank(); });
    OnUntilDestroyed(GameSession::LocalIdentityChanged, [this] { AskRank(); });
    Refresh();
    AskRank();
}

void LeaderboardButton::Refresh() const {
    button->node->SetActive(MetaFeatures::Available() && SeasonPass::Resolved() && SeasonPass::Available());
}

void LeaderboardButton::AskRank() const {
    if (GameSession::HasPlatformIdentity()) PlayerWins::Request({GameSession::LocalPlayerId()}, false);
    ShowRank();
}

void LeaderboardButton::ShowRank() const {
    const auto place = GameSession::HasPlatformIdentity() ? PlayerWins::TryGetRank(GameSession::LocalPlayerId())
                                                          : std::optional<PlayerWins::Place>();
    rank->rect->Parent()->node->SetActive(place.has_value());
    if (place) rank->SetText(LeaderboardRowUI::RankText(place->rank));
}

}  // namespace tovrik
