// Whether a player without a phone account signs in to the networking service with a ticket of the platform. The server
// decides, unless the command line does.
#pragma once
#include <optional>
#include <string_view>

namespace tovrik {

class AuthTicketPolicy {
public:
    static constexpr std::string_view ColumnKey = "steam_auth", CamelKey = "steamAuth";
    static constexpr std::string_view ForceOnArgument = "-tovrik-auth", ForceOffArgument = "-tovrik-noauth";

    static bool Enabled() { return Override().value_or(isOnAtServer); }
    static std::optional<bool> Override();         // the command line's say, read once a run
    static std::optional<bool> ResolveOverride();  // reads it; the first of the two arguments counts

    static bool Parse(std::string_view raw);  // off only for "0", "false", "no" and "off"
    static void Apply(bool isOn);
    static void ForceForTesting(bool isOn) { Apply(isOn); }
    static void ResetState();

private:
    static inline bool isOnAtServer = true, isOverrideRead = false;
    static inline std::optional<bool> override;
};

}  // namespace tovrik
