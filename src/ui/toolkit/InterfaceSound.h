// A sound that may be missing: looked for when it is first played. Without it the log says so once, and what it belongs
// to goes on in silence.
#pragma once
#include <utility>

#include "core/audio/AudioManager.h"
#include "engine/base/Log.h"

namespace tovrik {

class InterfaceSound {
public:
    InterfaceSound(const char* resource, const char* missing) : resource(resource), missing(missing) {}

    void Play() {
        if (!std::exchange(isLookedFor, true)) {
            clip = LoadAudioClip(resource);
            if (!clip) Log::Warning(missing);
        }
        if (const Ref<AudioManager> audio = AudioManager::Instance(); audio && clip) audio->PlaySfx(clip);
    }
    void Forget() {
        clip = nullptr;
        isLookedFor = false;
    }

private:
    const char *const resource, *const missing;
    AudioClipRef clip;
    bool isLookedFor = false;
};

}  // namespace tovrik
