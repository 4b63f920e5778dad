// Whether the local player is looking for teammates. The flag lives in the game's Discord community, so the program
// withdraws it before it ends, and at the next start if it couldn't.
#pragma once
#include "engine/scene/Event.h"
#include "engine/scene/Routine.h"

namespace tovrik {

class LookingForMates {
public:
    static constexpr double QuitTimeoutSeconds = 3;

    static bool Active() { return active; }
    static inline Event<> Changed;  // by Set

    static void Set(bool on);
    static void Announce(bool on);
    static void ClearOnStartup();  // once a launch, however often it is called

    static void HookQuit();       // before the first scene loads
    static bool OnWantsToQuit();  // false: an "off" notice goes out first, at most QuitTimeoutSeconds long
    static void ResetState();     // first phase of the launch

private:
    static Routine<> ReleaseThenQuit();
    static inline bool active = false, cleared = false, releasing = false;
    static inline Subscription quitFilter;
};

}  // namespace tovrik
