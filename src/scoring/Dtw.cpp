/*
 * Compares the direction of two vectors, leaving out the dimensions before startDimension and
 * those beyond the shorter one.
 */
#include "scoring/Dtw.h"

namespace tovrik {

float Dtw::CosineDistance(std::span<const float> a, std::span<const float> b, std::size_t startDimension) {
    double product = 0, squaresA = 0, squaresB = 0;
    for (std::size_t i = startDimension; i < std::min(a.size(), b.size()); ++i) {
        product += static_cast<double>(a[i]) * b[i];
        squaresA += static_cast<double>(a[i]) * a[i];
        squaresB += static_cast<double>(b[i]) * b[i];
    }
    // A vector of almost no length has no direction: it counts as at a right angle, and nothing is
    // divided by zero.
    if (squaresA <= 1e-12 || squaresB <= 1e-12) return 1;
    double cosine = product / (std::sqrt(squaresB) * std::sqrt(squaresA));
    return static_cast<float>(1 - std::clamp(cosine, -1.0, 1.0));
}

}  // namespace tovrik
