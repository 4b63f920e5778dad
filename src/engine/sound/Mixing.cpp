/*
 * Works out what each source adds to a bus, one quantum at a time. SourceState::Mix takes the gain
 * from volume and place and gives it to the main playhead and the shots; MixInto then fetches the
 * samples, ramps from the last gain to the new one and moves on. Positions are whole frames plus a
 * 32-bit fraction, so moves add up exactly however they are split. All of it expects
 * SoundingSources::guard to be held. Ended shots are only marked while mixing, and Add clears them
 * away.
 */
#include "engine/sound/Mixing.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace tovrik {

namespace {
constexpr std::uint64_t OneFrame = std::uint64_t(1) << 32;
constexpr std::uint64_t FractionMask = OneFrame - 1;

struct Stretch {
    std::array<float, LongestStretch> left, right;
};

// So many samples from one on, as both sides hear them.
void Spread(const float* from, int channels, int count, float* left, float* right) {
    if (channels == 1) {
        std::copy_n(from, count, left);
        std::copy_n(from, count, right);
    } else if (channels == 2) {
        for (int i = 0; i < count; ++i, from += 2) {
            left[i] = from[0];
            right[i] = from[1];
        }
    } else {
        for (int i = 0; i < count; ++i, from += channels)
            left[i] = right[i] = std::accumulate(from, from + channels, 0.0f) / float(channels);
    }
}

// Outside the clip there is silence, or the clip again when it loops.
void Read(const AudioClip& clip, std::int64_t from, bool loops, int count, Stretch& out) {
    const auto frames = std::int64_t(clip.Frames());
    for (int done = 0; done < count;) {
        std::int64_t at = from + done;
        // The remainder of a negative number is negative: -1 in 100 frames becomes 99, the frame
        // before the loop's start.
        if (loops) at = (at % frames + frames) % frames;
        const bool isInside = at >= 0 && at < frames;
        // With 100 frames, from at -1, count 10 and no loop, the first run is one frame of
        // silence, the second nine of the clip.
        const std::int64_t run = isInside ? frames - at : at < 0 ? -at : count;
        const int end = int(std::min<std::int64_t>(count, done + run));
        float *left = out.left.data() + done, *right = out.right.data() + done;
        if (!isInside) {
            std::fill(left, left + (end - done), 0.0f);
            std::fill(right, right + (end - done), 0.0f);
        } else {
            Spread(clip.samples.data() + at * clip.channels, clip.channels, end - done, left, right);
        }
        done = end;
    }
}

// Between two frames lies the cubic curve that leaves them in the directions of their neighbours. How much each of the
// four frames around a place counts is the same for both sides, and worked out for the whole quantum at once.
class Curve {
public:
    Curve(std::uint32_t fraction, std::uint64_t step, int count) : count(count) {
        std::array<float, QuantumFrames> parts;
        std::uint64_t at = fraction;
        for (int i = 0; i < count; ++i, at += step) {
            // At a step of 1.5, the places 0, 1.5 and 3 give first 0, 1, 3 and parts 0, 0.5, 0.
            first[i] = int(at >> 32);
            // A float holds 24 bits exactly; with all 32, a fraction near the end could round up
            // to 1.
            parts[i] = float(int(std::uint32_t(at) >> 8)) * 0x1p-24f;
        }
        for (int i = 0; i < count; ++i) {
            const float t = parts[i], t2 = t * t, t3 = t2 * t;
            // The four add up to 1. At t = 0 only b counts; at 0.5 they are -0.0625, 0.5625,
            // 0.5625 and -0.0625.
            a[i] = t2 - 0.5f * (t3 + t);
            b[i] = 1 - 2.5f * t2 + 1.5f * t3;
            c[i] = 2 * t2 + 0.5f * t - 1.5f * t3;
            d[i] = 0.5f * (t3 - t2);
        }
    }
    void Follow(const float* frames, float* out) const {
        for (int i = 0; i < count; ++i) {
            const float* near = frames + first[i];
            out[i] = near[0] * a[i] + near[1] * b[i] + near[2] * c[i] + near[3] * d[i];
        }
    }

private:
    int count;
    std::array<int, QuantumFrames> first;
    std::array<float, QuantumFrames> a, b, c, d;
};

void AddRamped(std::array<float, QuantumFrames>& bus, const std::array<float, QuantumFrames>& sound, float from,
               float to) {
    const float step = (to - from) / QuantumFrames;
    // Stops one step short of the goal, where the next quantum begins: from 0 to 1 in 128 frames
    // it ends at 127/128.
    for (int i = 0; i < QuantumFrames; ++i) bus[i] += sound[i] * (from + step * float(i));
}
}  // namespace

Playhead Playhead::Of(AudioClipRef clip, float pitch, float gain) {
    Playhead head;
    head.isOver = !clip || clip->Frames() == 0;
    head.ahead = MusicAhead::Start(clip.get());
    head.clip = std::move(clip);
    head.pitch = pitch;
    head.gain = gain;
    return head;
}

std::uint64_t Playhead::Step() const {
    // A clip at 24,000 with pitch 1 moves half a frame for each output frame; pitch 0 stands
    // still.
    const double step = double(pitch) * clip->rate / AudioMixer::OutputRate();
    return std::uint64_t(std::llround(std::clamp(step, 0.0, double(FastestStep)) * double(OneFrame)));
}

void Playhead::Move(std::int64_t outputFrames) {
    if (isOver || stream) return;
    const std::int64_t silent = std::min(delay, outputFrames);
    delay -= silent;
    const auto moved = std::uint64_t(outputFrames - silent);
    // Whole and fractional parts are multiplied apart and the carry added: 3 output frames at a
    // step of 1.5, from 0, give 3 + 1 frames and a fraction of one half.
    const std::uint64_t step = Step(), part = (step & FractionMask) * moved + fraction;
    frame += std::int64_t((step >> 32) * moved + (part >> 32));
    fraction = std::uint32_t(part);
    Settle();
}

void Playhead::Settle() {
    const auto frames = std::int64_t(clip->Frames());
    if (frame < frames) return;
    if (loops) {
        // The sum of framesBefore and frame stays the place in the endless music: frame 250 of 100
        // becomes 200 before and 50.
        framesBefore += frame - frame % frames;
        frame %= frames;
    } else {
        isOver = true;
        frame = 0;
        fraction = 0;
    }
}

bool Playhead::IsThere() const {
    const auto quantum = std::int64_t((Step() * QuantumFrames) >> 32);
    // At a step of 1 this asks for 260 frames, 4 of them for the curve's neighbours. Looking one
    // quantum further leaves real samples to fade out on.
    return ahead->IsThereUntil(framesBefore + frame + 2 * quantum + 4);
}

// Doesn't write the frames of the delay, nor those a stream falls short of, so out must come in
// silent.
void Playhead::Fetch(StereoQuantum& out) const {
    if (stream) {
        stream->Read(out.left);
        out.right = out.left;
        return;
    }
    const int silent = int(std::min<std::int64_t>(delay, QuantumFrames)), count = QuantumFrames - silent;
    const std::uint64_t step = Step();
    Stretch stretch;
    // At the fastest step 16 x 128 + 4 = 2052, all that a Stretch holds; the clamp in Step keeps
    // it there.
    const int length = int((step * std::uint64_t(count) + fraction) >> 32) + 4;
    if (ahead) {
        ahead->Read(framesBefore + frame - 1, length, stretch.left.data(), stretch.right.data());
        // Music would run on into its next round. The stretch begins one frame early, so at frame
        // 990 of 1000 the clip still fills 11.
        const auto inside = loops ? length : std::min<std::int64_t>(std::int64_t(clip->Frames()) - frame + 1, length);
        for (auto* side : {&stretch.left, &stretch.right}) std::fill(&(*side)[inside], &(*side)[length], 0.0f);
    } else {
        Read(*clip, frame - 1, loops, length, stretch);
    }
    if (step == OneFrame && fraction == 0) {  // exactly the clip's own samples
        std::copy_n(&stretch.left[1], count, &out.left[silent]);
        std::copy_n(&stretch.right[1], count, &out.right[silent]);
        return;
    }
    const Curve curve(fraction, step, count);
    curve.Follow(stretch.left.data(), &out.left[silent]);
    if (clip->channels == 2)
        curve.Follow(stretch.right.data(), &out.right[silent]);
    else
        out.right = out.left;
}

void Playhead::MixInto(StereoQuantum& bus, const StereoGain& target) {
    // Late music keeps its time at gain 0, and comes back over a quantum once the decoder has
    // caught up.
    const float own = isFading || (ahead && !IsThere()) ? 0 : gain;
    const StereoGain to{target.left * own, target.right * own};
    const StereoGain from = heardGain.value_or(to);
    heardGain = to;
    StereoQuantum sound;
    Fetch(sound);
    AddRamped(bus.left, sound.left, from.left, to.left);
    AddRamped(bus.right, sound.right, from.right, to.right);
    Move(QuantumFrames);
    if (isFading)
        isOver = true;
    else if (ahead && !isOver)
        ahead->MoveTo(framesBefore + frame);
}

StereoGain SourceState::Gain() const {
    const float loudness = isMuted ? 0 : volume;
    if (space.part <= 0) return {loudness, loudness};
    const float distance = std::sqrt(x * x + y * y + z * z);
    const float nearest = std::max(space.nearDistance, 0.01f);
    // At 4 metres, with near at 1, this is 0.25; beyond far it falls no further.
    const float fade = nearest / std::clamp(distance, nearest, std::max(space.farDistance, nearest));
    const float side = distance > 1e-4f ? std::clamp(x / distance, -1.0f, 1.0f) : 0;
    auto placed = [&](float pan) { return loudness * (1 + std::min(space.part, 1.0f) * (fade * pan - 1)); };
    // The squares of the two pans add up to 2 wherever the sound is: straight ahead both are 1,
    // wholly to the right 0 and about 1.41.
    return {placed(std::sqrt(1 - side)), placed(std::sqrt(1 + side))};
}

bool SourceState::IsPlaying() const {
    return (!main.isOver && !isPaused) ||
           std::ranges::any_of(shots, [](const Playhead& shot) { return !shot.isOver && !shot.isFading; });
}

void SourceState::FadeOut(const Playhead& head) {
    // What was never heard has nothing to fade.
    if (head.isOver || !head.heardGain) return;
    shots.push_back(head);
    shots.back().isFading = true;
}

void SourceState::Begin(Playhead head) {
    // A paused head had its fade when it paused.
    if (!isPaused) FadeOut(main);
    isPaused = false;
    main = std::move(head);
    main.loops = loops;
}

void SourceState::Stop() {
    for (Playhead& shot : shots)
        if (shot.heardGain)
            shot.isFading = true;
        else
            shot.isOver = true;
    Begin({});
}

void SourceState::Mix(StereoQuantum& bus) {
    const StereoGain gain = Gain();
    if (!main.isOver && !isPaused) main.MixInto(bus, gain);
    for (Playhead& shot : shots)
        if (!shot.isOver) shot.MixInto(bus, gain);
}

// A loud voice is held as if it were at full volume, and what it was turned down comes on top. Held by the chat's own
// limiter alone, a friend at a quarter would be nearly as loud as before: the chat is amplified that much.
void SourceState::MixTalk(StereoQuantum& bus, float loudest) {
    const StereoGain gain = Gain();
    StereoQuantum voice;
    Mix(voice);
    // At a quarter of the volume, the same on both sides, the bound is a quarter of loudest.
    talk.Apply(voice, voice, loudest * std::max(gain.left, gain.right));
    bus.Add(voice);
}

void SourceState::Move(std::int64_t outputFrames) {
    if (!isPaused) main.Move(outputFrames);
    for (Playhead& shot : shots) {
        shot.Move(outputFrames);
        // Nobody hears this stretch of time, so a fade is finished at once.
        if (shot.isFading) shot.isOver = true;
    }
}

void SoundingSources::Add(const std::shared_ptr<SourceState>& source) {
    for (auto& one : list) std::erase_if(one->shots, [](const Playhead& shot) { return shot.isOver; });
    // Paused sources without shots go too; Play adds them again.
    std::erase_if(list, [&](const auto& one) {
        return one != source && one->shots.empty() && (one->main.isOver || one->isPaused);
    });
    if (std::ranges::find(list, source) == list.end()) list.push_back(source);
}

}  // namespace tovrik
