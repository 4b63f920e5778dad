// A sound that swells, stays for a while and fades away, such as a cheer.
#pragma once
#include "engine/scene/Component.h"
#include "engine/scene/Tween.h"
#include "engine/sound/AudioClip.h"

namespace tovrik {

class AudioSource;

class FadingSound final : public Component {
public:
    struct Course {
        float seconds = 2;  // all of it; short ones fade in for at most half of that
        float fadeIn = 0.15f, fadeOut = 0.35f;
        float volume = 1;  // times the player's volume of effects
        float pitch = 1;
    };
    void Play(const AudioClipRef& clip, const Course& course);  // ends what sounds
    void Stop();

private:
    void Created() override;
    AudioSource* source = nullptr;
    Ref<Tween> fading;
};

}  // namespace tovrik
