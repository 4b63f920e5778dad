// Which names and ids of other players are taken as they come.
#pragma once
#include <string>
#include <string_view>

namespace tovrik {

struct PeerTexts {
    static constexpr std::size_t LongestText = 128;   // UTF-16 units
    static constexpr std::size_t LongestToken = 256;  // bytes

    static bool IsSaneText(std::string_view text);    // something to read, not too long, without control characters
    static bool IsStableId(std::string_view id);      // a player's own, neither provisional nor a simulated player's
    static std::string TokenText(std::string token);  // of a connection; empty when it isn't sane
};

}  // namespace tovrik
