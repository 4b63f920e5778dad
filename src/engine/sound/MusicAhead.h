// The next seconds of music that plays, one for each playhead. A thread of its own decodes them: neither the game nor
// the sound device ever waits for it, and music goes on while the game is busy. After the end comes the beginning
// again, without a gap.
#pragma once
#include <atomic>
#include <cstdint>
#include <memory>
#include <span>

#include "engine/sound/AudioClip.h"

namespace tovrik {

class SoundReader;

class MusicAhead {
public:
    // None for clips that hold their samples. Frames are counted on through all rounds, from the clip's first one.
    static std::shared_ptr<MusicAhead> Start(const AudioClip* clip, std::int64_t from = 0);
    // Decodes here and now what that thread would, for whoever renders faster than time passes.
    static void CatchUp();

    MusicAhead(std::shared_ptr<const CompressedMusic> music, int channels, std::int64_t from);
    ~MusicAhead();

    // For the mixer. What isn't there reads as silence.
    bool IsThereUntil(std::int64_t frame) const { return written.load(std::memory_order_acquire) >= frame; }
    void Read(std::int64_t from, int count, float* left, float* right) const;
    void MoveTo(std::int64_t frame);  // a quantum's longest stretch before it stays readable

private:
    class Decoder;
    static Decoder& TheDecoder();

    void Refill();
    std::span<const float> Next();
    void Write(std::span<const float> decoded);

    static constexpr std::int64_t MostFrames = 1 << 17;  // some 3 seconds

    const std::shared_ptr<const CompressedMusic> music;
    const std::int64_t channels;
    const std::unique_ptr<std::int16_t[]> samples;  // frame n at n % MostFrames
    std::atomic<std::int64_t> needed, written = 0;  // what lies between them is there

    // Only for whoever decodes.
    std::unique_ptr<SoundReader> reader;
    std::int64_t framesRead = 0;  // of this round
    std::span<const float> unused;
};

}  // namespace tovrik
