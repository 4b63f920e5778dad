#include "stage/StageChoreographer.h"

#include <utility>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/scene/World.h"
#include "gameplay/RoundController.h"

namespace tovrik {

void StageChoreographer::Created() {
    if (!settings.stage) settings.stage = world->Find<PlayerStage>();
    if (!settings.roundController) settings.roundController = world->Find<RoundController>();
}

void StageChoreographer::Enabled() {
    RoundController* round = settings.roundController;
    if (!round) return;
    round->SetChoreography(this);
    On(round->PhaseChanged, [this](RoundPhase phase) {
        if (phase != RoundPhase::Playback) ReleaseCurrent();
    });
    On(round->Scored, [this](const TovrikPlayerRef& player, const PlayerRecordingRef& take, const ScoreResult&) {
        StagePerformer* performer =
            player && take && settings.stage ? settings.stage->GetPerformer(player->id) : nullptr;
        if (performer) performer->ReportAuraScore(take->EffectiveScore());
    });
}

void StageChoreographer::Disabled() {
    ReleaseCurrent();
    RoundController* round = settings.roundController;
    if (round && round->Choreography() == this) round->SetChoreography(nullptr);
}

Routine<> StageChoreographer::EnterStage(TovrikPlayerRef player) {
    current = nullptr;
    if (!settings.stage || !player) co_return;
    Ref<StagePerformer> performer = settings.stage->GetPerformer(player->id);
    if (!performer) {
        Log::Warning("[Stage] Aucun personnage pour '" + player->id + "' : pas de montee au micro.");
        co_return;
    }
    if (!settings.micSpot) co_return;
    current = performer;
    isOnTheWay = true;
    settings.stage->FocusName(player);
    // Whoever is called home on the way, or is gone, performs nothing.
    if (!co_await performer->WalkTo(settings.micSpot)) co_return;
    isOnTheWay = false;
    PerformerAtMic.Raise(player, performer);
    if (settings.settleSeconds > 0) co_await Seconds(settings.settleSeconds);
    if (performer && performer == current) performer->Perform();
}

// Whoever asked for the walk home may be stopped, by a change of host for one: then the performer goes on alone, and is
// current again, for the next who asks.
struct StageChoreographer::WayHome {
    Ref<StageChoreographer> stage;
    Ref<StagePerformer> performer;
    WayHome(StageChoreographer* s, Ref<StagePerformer> p) : stage(s), performer(p) {}
    WayHome(const WayHome&) = delete;
    ~WayHome() {
        if (!stage || !performer) return;
        if (!stage->current) stage->current = performer;
        stage->Start(stage->GoHomeAlone(performer));
    }
};

Routine<> StageChoreographer::GoHomeAlone(Ref<StagePerformer> performer) {
    co_await NextFrame();
    if (!performer || !performer->IsAway()) co_return;
    if (co_await performer->WalkHome() && current == performer) ReleaseCurrent();
}

Routine<> StageChoreographer::ExitStage(TovrikPlayerRef player) {
    if (!current) co_return;
    WayHome way(this, std::exchange(current, nullptr));
    way.performer->CancelPerform();
    PerformerLeaving.Raise(player);
    // Whoever never got there has no applause to wait for, and would walk on the spot.
    const bool hasPerformed = !std::exchange(isOnTheWay, false);
    if (settings.holdSeconds > 0 && hasPerformed) co_await Seconds(settings.holdSeconds);
    if (way.performer) co_await way.performer->WalkHome();
    way.performer = nullptr;
    if (settings.stage) settings.stage->FocusName();
}

Routine<> StageChoreographer::WaitUntilSettled() {
    if (!settings.stage) co_return;
    const double deadline = world->time + settings.settleTimeoutSeconds;
    while (settings.stage && settings.stage->IsEntranceRunning()) {
        if (world->time > deadline) {
            Log::Warning(Format("[Stage] Entree en scene toujours en cours apres {0}s : le reveal part sans attendre.",
                                settings.settleTimeoutSeconds));
            co_return;
        }
        co_await NextFrame();
    }
}

void StageChoreographer::ReleaseCurrent() {
    if (Ref<StagePerformer> performer = std::exchange(current, nullptr)) {
        performer->SnapHome();
        if (settings.stage) settings.stage->FocusName();
    }
}

}  // namespace tovrik
