// The client of the backend's phone accounts: claims and renames them, finds them again through Discord or the device,
// and deletes them.
//
// Every operation returns at once; its callback, if any, is called once, on the main thread: within the call itself
// when nothing needs to be asked.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "backend/Api.h"
#include "engine/scene/PersistentSingleton.h"

namespace tovrik {

struct AccountResult {
    bool success = false;
    std::string error;         // one of AccountErrors, or another slug of the backend; empty on success
    bool needsHandle = false;  // the player is to choose a handle

    static AccountResult Failed(std::string_view slug) { return {.error = std::string(slug)}; }
};

struct HandleCheck {
    bool reached = false;  // the backend knows
    bool available = false;
    std::string error;  // why not
};

class TovrikAccounts final : public PersistentSingleton<TovrikAccounts> {
public:
    using OnResult = Callback<void(const AccountResult&)>;

    static constexpr double TimeoutSeconds = 10, DeleteTimeoutSeconds = 45;
    // The account this device was last bound to. A bound device finds its account again after a reinstallation.
    static constexpr std::string_view DeviceBoundKey = "tovrik.account.deviceBound";
    // The account that the player wants deleted, unless the backend has refused: whoever ends the program while it
    // answers hears of it at the next start.
    static constexpr std::string_view ToDeleteKey = "tovrik.account.toDelete";

    void CheckHandle(const std::string& handle, Callback<void(const HandleCheck&)> onAnswer);
    void SetHandle(const std::string& handle, OnResult onResult = {});
    void ClaimWithHandle(const std::string& handle, OnResult onResult = {});
    void LoginWithDiscord(const std::string& code, const std::string& redirectUri, OnResult onResult = {});
    void ClaimWithDiscord(const std::string& code, const std::string& redirectUri, const std::string& handle = "",
                          OnResult onResult = {});
    void BindDeviceIfNeeded();
    void DeleteAccount(OnResult onResult = {});  // with all that this device has saved

    static void AccountIsGone();     // the backend says so, whatever it was asked
    static void ForgetEverything();  // the local half of a deletion

    // The answer's record. Why there is none is logged, without any token that the answer holds.
    template <class T> static std::optional<T> Read(const ApiAnswer& answer, const std::string& label) {
        std::string problem;
        std::optional<T> record = answer.Read<T>(&problem);
        if (!record) ReportUnreadable(answer.body, problem, label);
        return record;
    }

private:
    Routine<> AskHandle(std::string handle, Callback<void(const HandleCheck&)> onAnswer);
    Routine<> AskAccount(std::string action, FormFields form, std::string label, OnResult onResult);
    Routine<> BindDevice();
    Routine<> Delete(OnResult onResult);
    static void ReportUnreadable(const std::string& body, const std::string& problem, const std::string& label);
};

}  // namespace tovrik
