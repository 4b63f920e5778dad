// Plays clips from a node. A source without a group goes straight to the output.
#pragma once
#include "engine/scene/Objects.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/AudioMixer.h"
#include "engine/sound/AudioStream.h"

namespace tovrik {

struct SourceState;

class AudioSource final : public Component {
public:
    AudioSource();

    AudioClipRef Clip() const;
    void SetClip(AudioClipRef clip);  // stops what plays
    void SetGroup(AudioGroup group);
    void SetLoop(bool loops);
    void SetVolume(float volume);  // 0 to 1, for its one-shots too
    float Volume() const;
    void SetPitch(float pitch);  // 1 is the clip's own
    void SetMute(bool isMuted);
    bool IsMuted() const;

    // A source that is disabled, or whose node is inactive, stays silent; being disabled stops it.
    void Play();  // from the start, or on from a pause
    void PlayDelayed(double seconds);
    void Pause();                  // its one-shots ring out
    void Stop();                   // its one-shots too
    bool IsPlaying() const;        // true in the very frame of Play, and while a one-shot sounds
    double Time() const;           // seconds into the clip; 0 when it has ended
    void SetTime(double seconds);  // of a clip that plays or is paused
    // Beside what plays, at the pitch the source has now, whatever it becomes later. The gain may exceed 1.
    void PlayOneShot(AudioClipRef clip, float gain = 1);
    // Sound that arrives while it plays, instead of a clip, until Stop.
    void PlayStream(std::shared_ptr<AudioStream> stream);

    struct Space {
        float part = 0;                             // 0: the same everywhere, 1: wholly from its place
        float nearDistance = 1, farDistance = 500;  // metres: full volume up to near, fading towards far
        bool operator==(const Space&) const = default;
    };
    void SetSpace(const Space& space);
    void SetPlace(float x, float y, float z);  // right of, above and before the listener, in metres

private:
    void Disabled() override;
    bool MaySound() const;
    std::shared_ptr<SourceState> state;  // shared with the mixer, guarded by its lock
};

}  // namespace tovrik
