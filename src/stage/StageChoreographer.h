// Brings performers to the microphone and home again whenever the round engine asks for it, and waits for the cast to
// have come in.
#pragma once
#include "gameplay/RoundPhase.h"
#include "networking/StageChoreography.h"
#include "stage/PlayerStage.h"

namespace tovrik {

class RoundController;

struct StageChoreographerSettings {
    Ref<Node> micSpot{};  // where performers stand, and the way they face
    Ref<PlayerStage> stage{};
    Ref<RoundController> roundController{};  // both: none: the scene's
    float settleSeconds = 0.25f;             // between arriving and performing
    float holdSeconds = 0.35f;               // between the end of a performance and the way home
    float settleTimeoutSeconds = 15;         // the longest wait for the cast
};

class StageChoreographer final : public Component, public IStageChoreography {
public:
    explicit StageChoreographer(StageChoreographerSettings s = {}) : settings(s) {}

    Event<TovrikPlayerRef, Ref<StagePerformer>> PerformerAtMic;  // arrived and turned
    Event<TovrikPlayerRef> PerformerLeaving;                     // about to walk home

    Routine<> EnterStage(TovrikPlayerRef player) override;
    Routine<> ExitStage(TovrikPlayerRef player) override;
    Routine<> WaitUntilSettled() override;

    StagePerformer* Current() const { return current; }  // at the microphone, or on the way there

private:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void ReleaseCurrent();
    Routine<> GoHomeAlone(Ref<StagePerformer> performer);
    struct WayHome;

    StageChoreographerSettings settings;
    Ref<StagePerformer> current;
    bool isOnTheWay = false;  // not yet at the microphone
};

}  // namespace tovrik
