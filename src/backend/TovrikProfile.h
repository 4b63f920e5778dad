// Keeps the player's progress and looks in step with the account: reads the backend's copy once a run, and sends the
// device's own a moment after each change. XP only ever rises, here and there.
#pragma once
#include "backend/Api.h"
#include "engine/scene/PersistentSingleton.h"

namespace tovrik {

class TovrikProfile final : public PersistentSingleton<TovrikProfile> {
public:
    static constexpr double SettleSeconds = 1.5;

    static void ResetState();  // first phase of the launch

    static void PullOnceAtLaunch();  // waits for a later call while the player has no identity
    static void PullAfterLink();     // reads once more: the account is another one's, too

    void Schedule();  // sends the profile once nothing has changed for SettleSeconds; not before the first read

private:
    void OnSingletonAwake() override;
    Routine<> Pull();
    Routine<> Push();

    static inline bool pulled = false;
    Ref<Task> pending;
};

}  // namespace tovrik
