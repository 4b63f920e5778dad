// Names and ids of simulated players.
#pragma once
#include <string>
#include <string_view>

namespace tovrik {

struct DevPlayerNames {
    static constexpr std::string_view IdPrefix = "dev-";
    static std::string At(int index);  // ten names, over and over, for negative numbers too
    static bool IsSimulated(std::string_view playerId) { return playerId.starts_with(IdPrefix); }
};

}  // namespace tovrik
