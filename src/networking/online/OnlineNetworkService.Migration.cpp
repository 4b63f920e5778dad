#include "networking/online/OnlineNetworkService.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "networking/online/ProvisionalId.h"

namespace tovrik {

namespace {
constexpr double IdentitySettleSeconds = 15;
}  // namespace

Routine<> OnlineNetworkService::Migrate(WayBack wayBack) {
    Log::Warning("[Reseau] L'hote a quitte : reprise de la session en cours.");
    const int generation = sessionGeneration;
    if (!IdentitiesPending()) expectedAfterMigration.clear();  // otherwise some are still on their way back
    migrating = true;
    HostMigrationStarted.Raise();
    if (generation != sessionGeneration) co_return;  // the player has left meanwhile

    const std::string keptName = sessionName, keptCode = roomCode;
    const int formerHost = runner->Players().front().id;
    for (const TovrikPlayerRef& player : seats.Players())
        if (player->seat != formerHost && !RoomSeats::IsSimulated(player->seat))
            expectedAfterMigration[player->seat] = player->id;
    tables.KeepTeams();
    seats.Clear();
    runner->Shutdown(NetReason::HostMigration);
    if (generation != sessionGeneration) co_return;
    sessionName = keptName;
    roomCode = keptCode;

    const StartOutcome outcome =
        co_await TryStartRunner({.wayBack = std::move(wayBack),
                                 .resume = [this](Runner&, const MatchWords& old) { ResumeAfterMigration(old); }},
                                false);
    // The player has left, and may be in another room by now.
    if (outcome == StartOutcome::Abandoned || generation != sessionGeneration) co_return;
    migrating = false;
    migratedAt = world->realTime;
    if (outcome == StartOutcome::Failed || !runner->IsRunning()) {
        Log::Warning(Format("[Reseau] Reprise apres depart de l'hote impossible ({0}) : ",
                            outcome == StartOutcome::Failed ? "Failed" : "Started") +
                     "la partie s'arrete.");
        sessionName.clear();
        roomCode.clear();
        status = NetworkStatus::Disconnected;
        StatusChanged.Raise(status);  // it was so before, but only now is the game over
        co_return;
    }
    Log::Info(std::string("[Reseau] Reprise terminee : ") +
              (runner->IsHost() ? "nous sommes le nouvel hote" : "le service a designe le nouvel hote") + ", " +
              Format("{0} joueur(s) au roster.", seats.Count()));
    if (match && runner->IsHost()) ChangeStatus(NetworkStatus::InGame);
    identities.Announce();
    HostMigrationFinished.Raise();
}

void OnlineNetworkService::ResumeAfterMigration(const MatchWords& old) {
    runner->StartMatch([&](MatchWords& words) {
        words = old;
        if (!MatchResumeHint::Has) return;
        words[NetworkedMatch::NetRound] = MatchResumeHint::Round;
        words[NetworkedMatch::NetPhase] = MatchResumeHint::Phase;
        words[NetworkedMatch::NetCurrentPlayerIndex] = MatchResumeHint::CurrentPlayerIndex;
        words[NetworkedMatch::NetSoundHash] = MatchResumeHint::SoundHash;
    });
}

int OnlineNetworkService::Returning() const {
    return static_cast<int>(std::ranges::count_if(
        expectedAfterMigration, [this](const auto& player) { return seats.RankOfAccount(player.second) < 0; }));
}

// Once they aren't, each device puts the game's players in the room's order, by which the host tells whose turn it is:
// guests may only do so after the host, though they know themselves before it does.
bool OnlineNetworkService::IdentitiesPending() const {
    if (migrating) return true;
    if (world->realTime - migratedAt > IdentitySettleSeconds) return false;
    if (!IsHost() && !identities.AreKnownToHost()) return true;
    return Returning() > 0 || std::ranges::any_of(Players(), [](const TovrikPlayerRef& player) {
               return player->id.starts_with(ProvisionalIdPrefix);
           });
}

}  // namespace tovrik
