// What happens in a round, for those who only listen. The round controller of the game scene raises these.
#pragma once
#include "engine/scene/Event.h"
#include "gameplay/RoundPhase.h"
#include "gameplay/TovrikPlayer.h"

namespace tovrik {

class RoundEvents {
public:
    virtual ~RoundEvents() = default;
    Event<RoundPhase> PhaseChanged;             // also when the same phase is set again
    Event<TovrikPlayerRef> RecordTurnStarted;   // the local player, or none, before the capture starts
    Event<TovrikPlayerRef> RecordTurnFinished;  // may be none
    Event<int> CountdownTick;                   // 3, 2, 1, then 0 when the take starts
};

}  // namespace tovrik
