// The subtractive generator of Knuth, published as ran3, on 64-bit integers: the same seed gives the same draws on
// every device.
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>

namespace tovrik {

class SeededRandom {
public:
    explicit SeededRandom(std::int64_t seed);  // the sign doesn't count
    std::int32_t Next(std::int32_t below);     // 0 to below - 1; 0 for 0

private:
    std::array<std::int64_t, 56> table{};  // from 1
    std::size_t first = 0, second = 31;
};

// Draws that need not be the same anywhere else. Each thread has its own; tests may seed theirs.
class Chance {
public:
    static float Value();  // 0 to below 1
    static float Range(float from, float to);
    static int Range(int from, int below);  // `from` when the range is empty
    static void Seed(std::uint64_t seed);
};

}  // namespace tovrik
