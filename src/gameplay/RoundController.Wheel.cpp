#include "gameplay/RoundController.h"

#include "gameplay/TableSettings.h"

namespace tovrik {

bool RoundController::WheelAllowed() {
    return MatchStateProvider::ValueOr(&IMatchState::WheelEnabled, TableSettings::WheelEnabled());
}

// There is no wheel yet.
bool RoundController::HasWheel() const { return false; }
int RoundController::MaxTakeScore() const { return 100; }
void RoundController::BuildWheelRound() {}
Routine<> RoundController::WheelStep() { co_return; }
Routine<> RoundController::WheelRoutine() { co_return; }
bool RoundController::AllChoicesIn() const { return true; }
void RoundController::ResolveWheel() { pendingSlots.clear(); }
void RoundController::RemapWheelChoices() {}

}  // namespace tovrik
