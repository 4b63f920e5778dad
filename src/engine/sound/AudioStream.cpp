/*
 * Keeps samples in a ring of fixed size, first being the oldest and waiting their number, both
 * under one lock; Write adds at the end and Read takes from the front.
 */
#include "engine/sound/AudioStream.h"

#include <algorithm>

#include "engine/sound/AudioMixer.h"

namespace tovrik {

AudioStream::AudioStream(double mostSeconds)
    : ring(static_cast<std::size_t>(std::max(1.0, AudioMixer::OutputRate() * mostSeconds))) {}

void AudioStream::Write(std::span<const float> samples) {
    std::lock_guard lock(guard);
    for (float sample : samples) {
        // In a full ring this slot is the oldest's: with size 4, first 1 and waiting 4, slot 1 is
        // overwritten and first becomes 2.
        ring[(first + waiting) % ring.size()] = sample;
        if (waiting < ring.size())
            ++waiting;
        else
            first = (first + 1) % ring.size();
    }
}

double AudioStream::SecondsWaiting() const {
    std::lock_guard lock(guard);
    return double(waiting) / AudioMixer::OutputRate();
}

std::size_t AudioStream::Read(std::span<float> samples) {
    std::lock_guard lock(guard);
    const std::size_t count = std::min(samples.size(), waiting);
    for (std::size_t i = 0; i < count; ++i) samples[i] = ring[(first + i) % ring.size()];
    first = (first + count) % ring.size();
    waiting -= count;
    return count;
}

}  // namespace tovrik
