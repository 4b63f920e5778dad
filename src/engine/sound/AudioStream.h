// Sound that arrives piece by piece, such as a remote voice: mono, at the mixer's rate. Any thread may write; one
// source plays it, and plays silence while nothing waits.
#pragma once
#include <cstddef>
#include <mutex>
#include <span>
#include <vector>

namespace tovrik {

class AudioStream {
public:
    // Beyond this much waiting sound the oldest is dropped, so that a stalled listener never lags behind for good.
    explicit AudioStream(double mostSeconds = 1);

    void Write(std::span<const float> samples);
    double SecondsWaiting() const;
    std::size_t Read(std::span<float> samples);  // for the mixer; gives how many there were

private:
    mutable std::mutex guard;
    std::vector<float> ring;
    std::size_t first = 0, waiting = 0;
};

}  // namespace tovrik
