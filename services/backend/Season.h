// Which season runs, and where a player stands in it.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "services/backend/Store.h"

namespace tovrik::standin {

struct Season {
    int id = 0;
    std::string name;
    std::string endsAt;  // a day, as people write it: YYYY-MM-DD
};

Season SeasonAt(const Content& content, std::int64_t now);  // one a quarter

// What owning the premium track is, in the inventory.
inline constexpr std::string_view PassItemType = "SeasonPass";
std::string PassItemId(const Season& season);

}  // namespace tovrik::standin
