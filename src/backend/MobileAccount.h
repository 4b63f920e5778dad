// The phone account's credentials, as the backend issued them. They survive restarts; the token lies in the protected
// store and is never logged. Beside it stand the account and the backend that it belongs to: for any other of either
// there is no token here.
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

    static bool IsId(std::string_view text);  // whether it has the form of such an account's id
    static std::string Id();
    static std::string Handle();
    static std::string Token();  // sent to the backend only
    static bool HasCredentials();

    static inline Event<> Changed;  // after Store, RenameTo and Forget wrote something
    static inline Event<> Deleted;
    static inline Event<> Lost;  // the backend says that the account is gone: it was deleted on another device

    // False, and nothing changes, when something is missing or can't be written.
    static bool Store(const std::string& id, const std::string& handle, const std::string& token);
    static bool CanStore();  // whether there is room for an account: a full disk would have one claimed at every start
    static void RenameTo(const std::string& handle);
    static void Forget();
    static void NotifyDeleted() { Deleted.Raise(); }
    static void NotifyLost();  // forgets the account; the rest of the save stays
    static void ResetState();

private:
    struct Credential {
        std::string token, id, backend;
        std::string Write() const;
        static Credential Read(const std::string& kept);
    };
    static const Credential& Kept();
    static bool IsOfThisBackend();
    static inline std::optional<Credential> credential;  // as the protected store has it; none: not read yet
};

}  // namespace tovrik
