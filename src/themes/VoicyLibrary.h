// The packs of the outside sound service Voicy.
#pragma once
#include <algorithm>
#include <string_view>

namespace tovrik {

class VoicyLibrary {
public:
    static constexpr std::string_view IdPrefix = "77";
    static constexpr std::size_t IdLength = 12;

    static bool IsPackId(std::string_view id) {
        return id.size() == IdLength && id.starts_with(IdPrefix) &&
               std::ranges::all_of(id, [](char digit) { return digit >= '0' && digit <= '9'; });
    }
};

}  // namespace tovrik
