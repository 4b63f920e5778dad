#include "gameplay/DeterministicDraw.h"

#include <algorithm>

#include "engine/base/Hash.h"

namespace tovrik {

std::int32_t StableHash::Of(std::string_view text) { return text.empty() ? 0 : static_cast<std::int32_t>(Fnv1a(text)); }

float DeterministicDraw::Chance(std::int32_t seed, std::int32_t a, std::int32_t b) {
    constexpr std::uint32_t fnvPrime = 16777619;
    std::uint32_t h = (static_cast<std::uint32_t>(seed) ^ static_cast<std::uint32_t>(a)) * fnvPrime;
    h = (h ^ static_cast<std::uint32_t>(b)) * fnvPrime;
    h ^= h >> 13;
    h *= 2246822519U;
    h ^= h >> 16;
    return static_cast<float>(h % 100000) / 100000.0F;
}

int DeterministicDraw::Index(std::int32_t seed, std::int32_t a, std::int32_t b, int count) {
    if (count <= 0) return -1;
    const float drawn = Chance(seed, a, b) * static_cast<float>(count);
    return std::clamp(static_cast<int>(drawn), 0, count - 1);
}

}  // namespace tovrik
