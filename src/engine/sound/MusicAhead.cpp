/*
 * Decodes compressed music ahead of playing into a ring of 16-bit samples, a new one for each
 * start. A single background thread fills the rings: the mixer reads, MoveTo tells what is no
 * longer needed and calls the thread when less than half a ring lies ahead, and Refill writes
 * until the ring is full. Frames are counted on through all rounds of the music. After
 * construction needed moves only in MoveTo and written only on the decoding side, so Read takes no
 * lock.
 */
#include "engine/sound/MusicAhead.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "engine/sound/Mixing.h"
#include "engine/sound/SoundReader.h"

namespace tovrik {

// The thread, and all that it keeps filled. It sleeps until it is called, which takes neither a lock nor memory.
class MusicAhead::Decoder {
public:
    ~Decoder() {
        isEnding = true;
        Call();
        if (thread.joinable()) thread.join();
    }

    void Add(const std::shared_ptr<MusicAhead>& music) {
        std::lock_guard lock(guard);
        // The list doesn't own the music: what its playheads have let go is forgotten here.
        std::erase_if(playing, [](const auto& one) { return one.expired(); });
        playing.push_back(music);
        if (!thread.joinable()) thread = std::thread([this] { Run(); });
    }

    void Call() {
        ++calls;
        calls.notify_one();
    }

    void RefillAll() {
        // Held for the whole round, as Refill and Next allow one caller at a time, be it the
        // thread or CatchUp.
        std::lock_guard alone(decoding);
        std::unique_lock lock(guard);
        // A copy, so that Add doesn't wait for the decoding.
        const auto all = playing;
        lock.unlock();
        for (const auto& one : all)
            if (const auto music = one.lock()) music->Refill();
    }

private:
    void Run() {
        for (std::uint32_t answered = 0; !isEnding; calls.wait(answered)) {
            // Read before the work, so that a call during the refill ends the wait at once.
            answered = calls;
            RefillAll();
        }
    }

    std::mutex decoding, guard;
    std::vector<std::weak_ptr<MusicAhead>> playing;
    std::atomic<std::uint32_t> calls = 0;
    std::atomic<bool> isEnding = false;
    std::thread thread;
};

MusicAhead::Decoder& MusicAhead::TheDecoder() {
    static Decoder decoder;
    return decoder;
}

std::shared_ptr<MusicAhead> MusicAhead::Start(const AudioClip* clip, std::int64_t from) {
    if (!clip || !clip->music) return nullptr;
    auto ahead = std::make_shared<MusicAhead>(clip->music, clip->channels, from);
    TheDecoder().Add(ahead);
    TheDecoder().Call();
    return ahead;
}

// Decodes on the caller's own thread, and returns when the rings are full.
void MusicAhead::CatchUp() { TheDecoder().RefillAll(); }

MusicAhead::MusicAhead(std::shared_ptr<const CompressedMusic> music, int channels, std::int64_t from)
    : music(std::move(music)),
      channels(channels),
      samples(std::make_unique_for_overwrite<std::int16_t[]>(std::size_t(MostFrames * channels))),
      needed(std::max<std::int64_t>(from - 1, 0)) {}  // the curve between two frames begins at the one before

MusicAhead::~MusicAhead() = default;

void MusicAhead::Read(std::int64_t from, int count, float* left, float* right) const {
    std::fill(left, left + count, 0.0f);
    std::fill(right, right + count, 0.0f);
    const auto first = std::max<std::int64_t>(needed.load(std::memory_order_relaxed) - from, 0);
    // Acquire, paired with the release in Write: the samples are there before the count that
    // covers them.
    const auto end = std::min<std::int64_t>(written.load(std::memory_order_acquire) - from, count);
    for (std::int64_t i = first; i < end; ++i) {
        const std::int16_t* frame = &samples[std::size_t((from + i) % MostFrames * channels)];
        left[i] = float(frame[0]) * (1.0f / 32767);
        right[i] = float(frame[channels - 1]) * (1.0f / 32767);
    }
}

void MusicAhead::MoveTo(std::int64_t frame) {
    // Never goes back, and leaves LongestStretch frames behind, as a fading copy of the playhead
    // may still read there after main has moved on. Frame 5000 gives 2948.
    needed.store(std::max(needed.load(std::memory_order_relaxed), frame - LongestStretch), std::memory_order_release);
    if (!IsThereUntil(frame + MostFrames / 2)) TheDecoder().Call();  // again until it has come, so that no call is lost
}

void MusicAhead::Refill() {
    while (true) {
        const std::int64_t from = needed.load(std::memory_order_acquire), at = written.load(std::memory_order_relaxed);
        if (at < from) {  // a start in the middle, or time went on without anybody listening
            // Whole rounds are left out: from 0 to 2500 in music of 1000 frames, only 500 are
            // decoded and dropped.
            for (auto left = (from - at) % std::int64_t(music->frames) * channels; left > 0;) {
                const std::span<const float> piece = Next();
                const std::int64_t skipped = std::min(left, std::int64_t(piece.size()));
                unused = piece.subspan(std::size_t(skipped));
                left -= skipped;
            }
            written.store(from, std::memory_order_release);
            continue;
        }
        const std::span<const float> piece = Next();
        // The piece would overwrite frames from needed on, so it waits for the next refill.
        if (at + std::int64_t(piece.size()) / channels > from + MostFrames) {
            unused = piece;
            return;
        }
        Write(piece);
    }
}

// What comes next in the endless music.
std::span<const float> MusicAhead::Next() {
    static constexpr std::array<float, 8192> Silence{};
    if (!unused.empty()) return std::exchange(unused, {});
    while (true) {
        if (reader) {
            std::span<const float> piece = reader->Next();
            // A broken file, which must not be opened over and over.
            if (piece.empty() && framesRead < std::int64_t(Silence.size())) piece = Silence;
            framesRead += std::int64_t(piece.size()) / channels;
            if (!piece.empty()) return piece;
            // The length as counted while decoding, by which Refill leaves out whole rounds.
            music->frames = std::size_t(framesRead);
        }
        // Opening the file again begins the next round right after the last sample of this one.
        reader = SoundReader::Open(music->file, 2, nullptr);
        framesRead = 0;
        if (!reader) return Silence;
    }
}

// Clamping comes before scaling: 1.5 becomes 32767, where scaling alone would not fit 16 bits.
void MusicAhead::Write(std::span<const float> decoded) {
    std::int64_t at = written.load(std::memory_order_relaxed);
    for (std::size_t i = 0; i < decoded.size(); ++at)
        for (std::int64_t channel = 0; channel < channels; ++channel)
            samples[std::size_t(at % MostFrames * channels + channel)] =
                std::int16_t(std::lround(std::clamp(decoded[i++], -1.0f, 1.0f) * 32767));
    // Last, so that Read doesn't reach frames still being written.
    written.store(at, std::memory_order_release);
}

}  // namespace tovrik
