/*
 * Turns the game's calls into changes of one SourceState, shared with the mixer and altered under
 * its lock. A start builds a Playhead, hands it to Begin in place of what plays, and puts the
 * source on the sounding list; one-shots are added beside it. Cuts leave a fading copy behind
 * instead of ending at once. Starting asks MaySound; stopping and setting do not.
 */
#include "engine/sound/AudioSource.h"

#include <algorithm>
#include <cmath>

#include "engine/sound/Mixing.h"

namespace tovrik {

namespace {
// Every access to what the mixer shares goes through here.
template <class F> auto Guarded(F access) {
    // The mutex is not recursive: what runs inside must not call a method that locks, which is why
    // Play leaves the lock before it calls PlayDelayed.
    std::lock_guard lock(SoundingSources::guard);
    return access();
}
// NaN would pass through std::clamp unchanged, as every ordering comparison with it is false.
float OrZero(float value) { return std::isfinite(value) ? value : 0; }
std::int64_t ToFrames(double seconds, int rate, double most) {
    return std::isfinite(seconds) ? std::int64_t(std::clamp(seconds * rate, 0.0, most)) : 0;
}
}  // namespace

AudioSource::AudioSource() : state(std::make_shared<SourceState>()) {}

bool AudioSource::MaySound() const { return IsEnabled() && node->IsActive(); }

AudioClipRef AudioSource::Clip() const { return state->clip; }
void AudioSource::SetClip(AudioClipRef clip) {
    Guarded([&] {
        if (state->clip == clip) return;
        state->Begin({});
        state->clip = std::move(clip);
    });
}

void AudioSource::SetGroup(AudioGroup group) {
    Guarded([&] { state->group = group; });
}

void AudioSource::SetLoop(bool loops) {
    Guarded([&] { state->loops = state->main.loops = loops; });
}

float AudioSource::Volume() const { return state->volume; }
void AudioSource::SetVolume(float volume) {
    Guarded([&] { state->volume = std::clamp(OrZero(volume), 0.0f, 1.0f); });
}

void AudioSource::SetPitch(float pitch) {
    // Once for the next start and once for what plays now; one-shots keep the pitch they began
    // with.
    Guarded([&] { state->pitch = state->main.pitch = std::max(OrZero(pitch), 0.0f); });
}

bool AudioSource::IsMuted() const { return state->isMuted; }
void AudioSource::SetMute(bool isMuted) {
    Guarded([&] { state->isMuted = isMuted; });
}

void AudioSource::Play() {
    const bool isResumed = Guarded([&] {
        if (!state->isPaused || !MaySound()) return false;
        state->isPaused = false;
        // From zero, so that it rises over one quantum instead of clicking in.
        state->main.heardGain = StereoGain{};
        // While it was paused, the list may have forgotten it.
        SoundingSources::Add(state);
        return true;
    });
    if (!isResumed) PlayDelayed(0);
}

void AudioSource::PlayDelayed(double seconds) {
    if (!MaySound()) return;
    Playhead head = Playhead::Of(state->clip, state->pitch);
    // At most 2^40 output frames, some 265 days; half a second gives 24,000.
    head.delay = ToFrames(seconds, AudioMixer::OutputRate(), 0x1p40);
    Guarded([&] {
        state->Begin(std::move(head));
        SoundingSources::Add(state);
    });
}

void AudioSource::PlayStream(std::shared_ptr<AudioStream> stream) {
    if (!MaySound()) return;
    Guarded([&] {
        Playhead head;
        // Asked before the move empties the pointer. Without a stream, what played still ends.
        head.isOver = !stream;
        head.stream = std::move(stream);
        state->Begin(std::move(head));
        SoundingSources::Add(state);
    });
}

void AudioSource::PlayOneShot(AudioClipRef clip, float gain) {
    if (!MaySound()) return;
    Playhead shot = Playhead::Of(std::move(clip), state->pitch, std::max(OrZero(gain), 0.0f));
    Guarded([&] {
        SoundingSources::Add(state);
        state->shots.push_back(std::move(shot));
    });
}

void AudioSource::Pause() {
    Guarded([&] {
        if (state->main.isOver || state->isPaused) return;
        // The copy sounds for one more quantum, while main keeps its place for Play.
        state->FadeOut(state->main);
        state->isPaused = true;
    });
}

void AudioSource::Stop() {
    Guarded([&] { state->Stop(); });
}

bool AudioSource::IsPlaying() const {
    return Guarded([&] { return state->IsPlaying(); });
}

double AudioSource::Time() const {
    return Guarded([&] {
        const Playhead& head = state->main;
        return head.isOver || !head.clip ? 0.0
                                         : (double(head.frame) + double(head.fraction) * 0x1p-32) / head.clip->rate;
    });
}

void AudioSource::SetTime(double seconds) {
    const AudioClip* clip = state->main.clip.get();
    if (!clip) return;
    const std::int64_t frame = ToFrames(seconds, clip->rate, double(clip->Frames() - 1));
    // Started before the lock, as it takes memory; after the swap the old one is let go here,
    // outside the lock.
    auto ahead = MusicAhead::Start(clip, frame);
    Guarded([&] {
        Playhead& head = state->main;
        if (head.isOver) return;
        if (!state->isPaused) state->FadeOut(head);
        head.ahead.swap(ahead);
        // The new one counts from this frame, so the rounds heard before no longer apply.
        head.framesBefore = 0;
        head.frame = frame;
        head.fraction = 0;
        head.heardGain = StereoGain{};
    });
}

void AudioSource::SetSpace(const Space& space) {
    Guarded([&] { state->space = space; });
}

void AudioSource::SetPlace(float x, float y, float z) {
    Guarded([&] {
        state->x = OrZero(x);
        state->y = OrZero(y);
        state->z = OrZero(z);
    });
}

void AudioSource::Disabled() { Stop(); }

}  // namespace tovrik
