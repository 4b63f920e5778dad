// Why the backend refused to link two devices: a sentence for the player, or a technical code to report.
#pragma once
#include <string>
#include <string_view>

namespace tovrik {

class LinkFailure {
public:
    static std::string Code(std::string_view reason);  // empty: the player can do something about it
    static bool IsTechnical(std::string_view reason) { return !Code(reason).empty(); }
    static std::string Sentence(std::string_view reason);
};

}  // namespace tovrik
