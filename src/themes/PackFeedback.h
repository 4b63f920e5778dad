// What a player thinks of a sound pack.
#pragma once
#include <cstdint>

namespace tovrik {

enum class PackFeedback : std::uint8_t { Liked = 0, Fine = 1, Problem = 2 };

}  // namespace tovrik
