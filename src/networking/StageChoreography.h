// What the stage offers the round engine. Each routine ends when the movement is over.
#pragma once
#include "engine/scene/Routine.h"
#include "gameplay/TovrikPlayer.h"

namespace tovrik {

class IStageChoreography {
public:
    virtual ~IStageChoreography() = default;
    virtual Routine<> EnterStage(TovrikPlayerRef player) = 0;
    virtual Routine<> ExitStage(TovrikPlayerRef player) = 0;
    virtual Routine<> WaitUntilSettled() = 0;
};

}  // namespace tovrik
