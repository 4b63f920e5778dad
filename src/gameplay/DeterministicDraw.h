// Decisions that every device must take alike without a message: draws from the game's seed, and hashes of texts.
#pragma once
#include <cstdint>
#include <string_view>

namespace tovrik {

struct StableHash {
    static std::int32_t Of(std::string_view text);  // 0 for an empty text
};

struct DeterministicDraw {
    static float Chance(std::int32_t seed, std::int32_t a, std::int32_t b);  // 0 to 0.99999 in steps of 1/100000
    static int Index(std::int32_t seed, std::int32_t a, std::int32_t b, int count);  // -1 when there is nothing to draw
};

}  // namespace tovrik
