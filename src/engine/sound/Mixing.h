// The inside of the mixer, shared by AudioMixer and AudioSource: one clip being played, one source with what it plays,
// and the list of all that sounds. Whoever touches any of it holds SoundingSources::guard. The device's thread only
// reads and marks: clips are let go, and memory is taken, on the game's side.
#pragma once
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "engine/sound/AudioSource.h"
#include "engine/sound/MusicAhead.h"
#include "engine/sound/Quantum.h"

namespace tovrik {

constexpr int FastestStep = 16;                                  // clip frames an output frame
constexpr int LongestStretch = QuantumFrames * FastestStep + 4;  // of a clip for a quantum: one before it, two after

struct StereoGain {
    float left = 0, right = 0;
};

struct Playhead {
    AudioClipRef clip;
    std::shared_ptr<AudioStream> stream;  // instead of a clip
    std::shared_ptr<MusicAhead> ahead;    // of a clip that is music
    std::int64_t framesBefore = 0;        // in the rounds that it has heard of that already
    std::int64_t frame = 0;
    std::uint32_t fraction = 0;  // of a frame, in parts of 2^32: positions never drift
    std::int64_t delay = 0;      // output frames of silence still to come before the first
    float pitch = 1;
    float gain = 1;
    bool loops = false;
    bool isOver = true;
    bool isFading = false;                // cut off: heard for one more quantum, on its way to silence
    std::optional<StereoGain> heardGain;  // where the last quantum ended; none before the first, which starts in full

    static Playhead Of(AudioClipRef clip, float pitch, float gain = 1);
    void Move(std::int64_t outputFrames);                        // on without a sound
    void MixInto(StereoQuantum& bus, const StereoGain& target);  // one quantum, the gain going evenly to the target

private:
    std::uint64_t Step() const;  // clip frames an output frame, in parts of 2^32
    void Settle();               // past the end: over, or back at the beginning
    void Fetch(StereoQuantum& out) const;
    bool IsThere() const;  // this quantum and the next: music fades where the decoder didn't keep up
};

struct SourceState {
    AudioGroup group = AudioGroup::None;
    AudioSource::Space space;
    float x = 0, y = 0, z = 0;
    float volume = 1, pitch = 1;
    bool isMuted = false, loops = false, isPaused = false;
    AudioClipRef clip;
    Playhead main;                // of the clip, or of a stream
    std::vector<Playhead> shots;  // one-shots, and what fades out
    Limiter talk;                 // of a voice in the chat

    StereoGain Gain() const;
    bool IsPlaying() const;
    void Begin(Playhead head);           // in place of what plays
    void FadeOut(const Playhead& head);  // a copy of it, so that a cut doesn't click
    void Stop();
    void Mix(StereoQuantum& bus);
    void MixTalk(StereoQuantum& bus, float loudest);  // the same for a voice of the chat
    void Move(std::int64_t outputFrames);
};

class SoundingSources {
public:
    static inline std::mutex guard;
    static void Add(const std::shared_ptr<SourceState>& source);  // once for all, and forgets those that have ended
    static inline std::vector<std::shared_ptr<SourceState>> list;
};

}  // namespace tovrik
