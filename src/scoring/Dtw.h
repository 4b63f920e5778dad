// Dynamic time warping within a band: aligns two sequences that tell the same thing at another pace, and gives what the
// best alignment costs. Only two rows are held.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <span>
#include <vector>

#include "engine/base/Numbers.h"

namespace tovrik {

class Dtw {
public:
    static constexpr float NoPath = std::numeric_limits<float>::max();

    // Every step, straight or aside, adds one distance; the sum is divided by both lengths together. The band reaches
    // `bandRatio` of the longer sequence to each side of the diagonal. `distance` takes one item of each and gives a
    // small number from 0 on.
    template <class A, class B, class Distance>
    static float NormalizedCost(const std::vector<A>& a, const std::vector<B>& b, Distance distance,
                                float bandRatio = 0.2f) {
        return NormalizedCostByRows(static_cast<int>(a.size()), static_cast<int>(b.size()), bandRatio,
                                    [&](int row, int from, int to, float* distances) {
                                        for (int i = from; i < to; ++i)
                                            distances[i] = distance(a[static_cast<std::size_t>(row)],
                                                                    b[static_cast<std::size_t>(i)]);
                                    });
    }

    // The same for long sequences: `fillDistances(row, from, to, distances)` writes those from item `row` of the first
    // to items `from` to `to` - 1 of the second, at their indices. A whole row at once can be computed side by side,
    // which the alignment itself, where each cell waits for its neighbour, cannot.
    template <class FillDistances>
    static float NormalizedCostByRows(int lengthA, int lengthB, float bandRatio, FillDistances fillDistances) {
        if (lengthA == 0 || lengthB == 0) return NoPath;
        bandRatio = std::clamp(bandRatio, 0.0f, 1.0f);
        const int reach = std::max(ToInt32(std::ceil(bandRatio * static_cast<float>(std::max(lengthA, lengthB)))),
                                   std::abs(lengthA - lengthB) + 1);
        auto width = static_cast<std::size_t>(lengthB) + 1;
        std::vector<float> distances(width), before(width, NoPath), now(width);
        before[0] = 0;
        for (int i = 1; i <= lengthA; ++i) {
            auto diagonal = static_cast<float>(static_cast<double>(lengthB) * i);
            int centre = RoundToInt(diagonal / static_cast<float>(lengthA));
            int first = std::max(1, centre - reach), last = std::min(lengthB, centre + reach);
            fillDistances(i - 1, first - 1, last, distances.data());
            std::ranges::fill(now, NoPath);
            float left = NoPath;
            for (auto j = static_cast<std::size_t>(first); j <= static_cast<std::size_t>(last); ++j) {
                // NoPath plus a distance is still NoPath: the distance is far below its precision.
                left = std::min(std::min(before[j - 1], before[j]), left) + distances[j - 1];
                now[j] = left;
            }
            std::swap(before, now);
        }
        float cost = before[width - 1];
        return cost == NoPath ? NoPath : cost / static_cast<float>(lengthA + lengthB);
    }

    // 1 minus the cosine between two vectors, from an index on: 0 for one direction, 2 for opposite ones.
    static float CosineDistance(std::span<const float> a, std::span<const float> b, std::size_t startDimension = 1);
};

}  // namespace tovrik
