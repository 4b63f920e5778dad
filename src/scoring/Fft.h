// The discrete Fourier transform of one power-of-two length, without scaling. The tables are made once; after that a
// transform may be used by several threads at once.
#pragma once
#include <span>
#include <vector>

namespace tovrik {

template <class Real> class Fft {
public:
    explicit Fft(int size);  // throws std::invalid_argument for any other length

    void Transform(std::span<Real> real, std::span<Real> imaginary) const;  // in place

    // |X|² divided by the length, for as many bins as `output` has. A shorter frame is followed by zeros. The scratch
    // spans are as long as the transform.
    void PowerSpectrum(std::span<const Real> frame, std::span<Real> scratchReal, std::span<Real> scratchImaginary,
                       std::span<Real> output) const;

private:
    std::size_t size;
    std::vector<std::size_t> mirrored;  // where each element goes first: its index with the bits reversed
    std::vector<Real> cosines, sines;   // of the turns of each stage, at the stage's half-length
};

int NextPowerOfTwo(int value);  // at least 1

}  // namespace tovrik
