// Plays clips from a node. A source without a group goes straight to the output.
#pragma once
#include "engine/scene/Objects.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/AudioMixer.h"

namespace tovrik {

class AudioSource final : public Component {
public:
    AudioSource();

    AudioClipRef Clip() const;
    void SetClip(AudioClipRef clip);  // stops what plays
    void SetGroup(AudioGroup group);
    AudioGroup Group() const;
    void SetLoop(bool loops);
    bool Loop() const;
    void SetVolume(float volume);  // 0 to 1
    float Volume() const;
    void SetPitch(float pitch);  // 1 is the clip's own
    float Pitch() const;
    void SetMute(bool isMuted);
    bool IsMuted() const;

    void Play();  // from the start, or on from a pause
    void PlayDelayed(double seconds);
    void Pause();
    void Stop();
    bool IsPlaying() const;  // true in the very frame of Play
    double Time() const;     // seconds into the clip
    void SetTime(double seconds);
    void PlayOneShot(AudioClipRef clip,
                     float gain = 1);  // beside what plays; gain may exceed 1, the pitch stays its own

    struct Space {
        float part = 0;                             // 0: the same everywhere, 1: wholly from its place
        float nearDistance = 1, farDistance = 500;  // metres: full volume up to near, fading towards far
        bool operator==(const Space&) const = default;
    };
    void SetSpace(const Space& space);
    void SetPlace(float x, float y, float z);  // beside and before the listener, in metres

private:
    void Disabled() override;
    void Destroyed() override;
    struct Voice;
    std::shared_ptr<Voice> voice;
};

}  // namespace tovrik
