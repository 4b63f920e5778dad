// The phone recogniser's ears: 16 kHz sound as the logarithms of 80 mel bands every 10 ms, exactly as its network was
// trained on them.
#pragma once
#include <span>
#include <vector>

namespace tovrik {

class ZipaFbank {
public:
    static constexpr int Bins = 80;
    static constexpr int Length = 400, Shift = 160;  // samples of a frame, and from frame to frame
    static constexpr int FftSize = 512;

    static std::vector<float> Compute(std::span<const float> x);  // frame after frame; nothing below one frame
};

}  // namespace tovrik
