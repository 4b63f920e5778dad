// The phone account's credentials, as the backend issued them. They survive restarts; the token lies in the protected
// store and is never logged.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/scene/Event.h"

namespace tovrik {

class MobileAccount {
public:
    static constexpr std::string_view IdKey = "tovrik.account.id", HandleKey = "tovrik.account.handle";
    static constexpr std::string_view TokenKey = "tovrik.account.token";  // in the protected store

    static std::string Id();
    static std::string Handle();
    static std::string Token();  // sent to the backend only
    static bool HasCredentials();

    static inline Event<> Changed;  // after Store, RenameTo and Forget wrote something
    static inline Event<> Deleted;

    static void Store(const std::string& id, const std::string& handle, const std::string& token);
    static void RenameTo(const std::string& handle);
    static void Forget();
    static void NotifyDeleted() { Deleted.Raise(); }
    static void ResetState();

private:
    static inline std::optional<std::string> token;  // as the protected store has it; none: not read yet
};

}  // namespace tovrik
