#include "gameplay/MatchRoster.h"

#include <algorithm>

#include "core/session/GameSession.h"
#include "engine/base/Log.h"
#include "networking/NetworkService.h"
#include "networking/online/ProvisionalId.h"

namespace tovrik {

void MatchRoster::Enabled() {
    if (!NetworkServices::IsInstalled()) return;
    network = NetworkServices::Current();
    On(network->PlayerJoined, [this] { Sync(); });
    On(network->PlayerLeft, [this] { Sync(); });
    Sync();
}

bool MatchRoster::IsPresent(const std::vector<TovrikPlayerRef>& connected, const std::string& id) {
    return std::ranges::any_of(connected, [&](const auto& player) { return player && player->id == id; });
}

void MatchRoster::Sync() {
    if (!network || !GameSession::Exists() || network->IdentitiesPending()) return;
    const std::vector<TovrikPlayerRef>& roster = network->Players();
    if (roster.empty()) return;  // the game isn't this room's: nobody has left it
    GameState& game = GameSession::Instance()->State();
    bool isChanged = false;
    for (const TovrikPlayerRef& player : roster) {
        // A stranger may be somebody whom the game knows: they come in once they have said who they are.
        if (!player || player->id.starts_with(ProvisionalIdPrefix) || game.FindPlayer(player->id)) continue;
        game.AddPlayer(player);
        Log::Info("[Roster] '" + player->displayName + "' rejoint la table en cours de partie.");
        isChanged = true;
    }
    game.ReorderLike(roster);
    for (const TovrikPlayerRef& player : game.Players()) {
        const bool isPresent = IsPresent(roster, player->id);
        if (isPresent == player->isConnected) continue;
        player->isConnected = isPresent;
        Log::Info("[Roster] '" + player->displayName + "' " +
                  (isPresent ? "est de retour." : "a quitte la partie : elle continue sans lui."));
        isChanged = true;
    }
    if (isChanged) Changed.Raise();
}

}  // namespace tovrik
