/*
 * Computes Fourier transforms in place, for lengths that are a power of two. The constructor
 * prepares the order of the swaps and the cosines and sines of every stage; Transform only reads
 * them, reorders the input and then joins blocks of doubling size. Its result is not scaled.
 * PowerSpectrum runs it on a copy of a real frame in the caller's scratch buffers and divides the
 * powers by the length.
 */
#include "scoring/Fft.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>
#include <stdexcept>

#include "engine/base/Format.h"

namespace tovrik {

template <class Real> Fft<Real>::Fft(int length) : size(static_cast<std::size_t>(std::max(length, 0))) {
    // Zero has no bit set, so a length of 0 or less is refused here too.
    if (!std::has_single_bit(size))
        throw std::invalid_argument(Format("La taille de FFT doit etre une puissance de 2 (recu {0}).", length));
    mirrored.resize(size);
    // Reverses the bits of i from the result for i / 2. With size 8, 3 (011) takes mirrored[1] =
    // 4, adds 8 and halves to 6 (110).
    for (std::size_t i = 1; i < size; ++i) mirrored[i] = (mirrored[i / 2] | (i % 2 ? size : 0)) / 2;
    cosines.resize(size);
    sines.resize(size);
    for (std::size_t half = 1; half < size; half *= 2) {
        for (std::size_t i = 0; i < half; ++i) {
            double turn = -std::numbers::pi * static_cast<double>(i) / static_cast<double>(half);
            // The stage that joins blocks of `half` items keeps its factors at `half` to 2 *
            // `half` - 1, so one table serves all stages; index 0 stays unused.
            cosines[half + i] = static_cast<Real>(std::cos(turn));
            sines[half + i] = static_cast<Real>(std::sin(turn));
        }
    }
}

template <class Real> void Fft<Real>::Transform(std::span<Real> real, std::span<Real> imaginary) const {
    for (std::size_t i = 0; i < size; ++i) {
        // Each pair is swapped once, from its lower index; a second swap would undo it.
        if (mirrored[i] <= i) continue;
        std::swap(real[i], real[mirrored[i]]);
        std::swap(imaginary[i], imaginary[mirrored[i]]);
    }
    // The first stages turn by nothing or by a quarter, which takes no multiplication.
    std::size_t firstHalf = 1;
    if (size >= 4) {
        firstHalf = 4;
        for (std::size_t i = 0; i < size; i += 4) {
            Real sumReal = real[i] + real[i + 1], differenceReal = real[i] - real[i + 1];
            Real sumImaginary = imaginary[i] + imaginary[i + 1], differenceImaginary = imaginary[i] - imaginary[i + 1];
            Real nextSumReal = real[i + 2] + real[i + 3], nextDifferenceReal = real[i + 2] - real[i + 3];
            Real nextSumImaginary = imaginary[i + 2] + imaginary[i + 3];
            Real nextDifferenceImaginary = imaginary[i + 2] - imaginary[i + 3];
            real[i] = sumReal + nextSumReal;
            // A quarter turn multiplies by -i, which makes (x, y) into (y, -x): hence the crossed
            // parts and opposite signs.
            real[i + 1] = differenceReal + nextDifferenceImaginary;
            real[i + 2] = sumReal - nextSumReal;
            real[i + 3] = differenceReal - nextDifferenceImaginary;
            imaginary[i] = sumImaginary + nextSumImaginary;
            imaginary[i + 1] = differenceImaginary - nextDifferenceReal;
            imaginary[i + 2] = sumImaginary - nextSumImaginary;
            imaginary[i + 3] = differenceImaginary + nextDifferenceReal;
        }
    }
    for (std::size_t half = firstHalf; half < size; half *= 2) {
        const Real* __restrict cosine = &cosines[half];
        const Real* __restrict sine = &sines[half];
        for (std::size_t block = 0; block < size; block += 2 * half) {
            // Declared free of overlap, so the real and imaginary parts must lie in separate
            // memory.
            Real* __restrict upperReal = &real[block];
            Real* __restrict upperImaginary = &imaginary[block];
            Real* __restrict lowerReal = &real[block + half];
            Real* __restrict lowerImaginary = &imaginary[block + half];
            for (std::size_t i = 0; i < half; ++i) {
                Real turnedReal = lowerReal[i] * cosine[i] - lowerImaginary[i] * sine[i];
                Real turnedImaginary = lowerReal[i] * sine[i] + lowerImaginary[i] * cosine[i];
                // The lower half is written first, as it needs the upper values before they
                // change.
                lowerReal[i] = upperReal[i] - turnedReal;
                lowerImaginary[i] = upperImaginary[i] - turnedImaginary;
                upperReal[i] += turnedReal;
                upperImaginary[i] += turnedImaginary;
            }
        }
    }
}

template <class Real>
void Fft<Real>::PowerSpectrum(std::span<const Real> frame, std::span<Real> scratchReal,
                              std::span<Real> scratchImaginary, std::span<Real> output) const {
    // A longer frame is cut to the transform's length, a shorter one filled up with zeros. Both
    // scratch buffers need at least `size` items.
    std::size_t count = std::min(frame.size(), size);
    std::copy_n(frame.begin(), count, scratchReal.begin());
    std::fill(scratchReal.begin() + static_cast<std::ptrdiff_t>(count), scratchReal.end(), Real(0));
    std::ranges::fill(scratchImaginary, Real(0));
    Transform(scratchReal, scratchImaginary);
    // The output's length chooses how many bins are computed, and must not exceed the scratch
    // buffers'. For real input size / 2 + 1 tell everything, 5 of 8, as the rest mirror them.
    for (std::size_t i = 0; i < output.size(); ++i)
        output[i] =
            (scratchReal[i] * scratchReal[i] + scratchImaginary[i] * scratchImaginary[i]) / static_cast<Real>(size);
}

// The members are defined in this source file, so other sources can link only the types named
// here.
template class Fft<float>;
template class Fft<double>;

// 1000 gives 1024, a power of two stays itself, and 0 or less gives 1. The value may be at most
// 2^30, the greatest power of two that an int holds.
int NextPowerOfTwo(int value) { return static_cast<int>(std::bit_ceil(static_cast<unsigned>(std::max(value, 1)))); }

}  // namespace tovrik
