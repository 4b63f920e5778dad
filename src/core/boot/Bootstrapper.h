// The boot scene's routine: covers the screen, brings up the global services, waits for the admin level, and goes to
// the main menu.
#pragma once
#include "engine/scene/Component.h"
#include "engine/sound/AudioClip.h"

namespace tovrik {

class Bootstrapper final : public Component {
public:
    float minimumBootDuration = 0.3f;  // seconds, as the next
    float adminResolveTimeout = 3;     // longest further wait
    AudioClipRef menuMusic;            // none: the audio manager's own

private:
    void Started() override { Start(Boot()); }
    Routine<> Boot();
};

}  // namespace tovrik
