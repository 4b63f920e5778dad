// Several devices, one account: one device opens a code, another presents it, the first accepts, and the backend merges
// the two accounts. The player's name, which goes with the account, is changed here too.
//
// Every operation returns at once and asks the backend once; whether it has acted although its answer was lost, the
// account's name and devices tell. The callback, if any, is called once, on the main thread; a reason is empty on
// success and otherwise one of LinkFailure.
#pragma once
#include <cstdint>
#include <functional>
#include <limits>
#include <map>
#include <string>

#include "backend/Api.h"
#include "engine/scene/PersistentSingleton.h"

namespace tovrik {

struct LinkAnswer;

class TovrikLink final : public PersistentSingleton<TovrikLink> {
public:
    using OnText = Callback<void(const std::string& text, const std::string& reason)>;  // no text: refused

    static void ResetState();  // first phase of the launch

    void SetName(const std::string& handle, OnText onName = {});  // the name as the backend keeps it

    // The device that shows the code
    void OpenCode(OnText onCode);
    void Poll();  // raises RequestReceived when another device has presented the code
    static inline Event<std::string, std::string> RequestReceived;  // who asks, and with what device
    // The RokiBucks that the merge has moved, as far as is known. -1: not linked, without a reason when that was the
    // answer.
    void Answer(bool accept, Callback<void(int moved, const std::string& reason)> onAnswer = {});
    static inline Event<> Linked;  // accepted here, and merged

    // The device that presents it
    void PresentCode(const std::string& code, Callback<void(bool isPresented, const std::string& reason)> onAnswer);
    // Whether the account spans several devices by now; if so, this one adopts it.
    void CheckLinked(Callback<void(bool isLinked)> onAnswer = {});

    static void AdoptOnceAtLaunch();
    void AdoptAccount(const std::string& handle = "");  // empty: this device keeps its name

private:
    int KnownDevices();  // that share the account, as far as was told
    // Whether there are more by now: that an account is linked doesn't tell since when.
    void CheckGained(int before, std::function<void(bool isLinked)> onAnswer);
    Routine<LinkAnswer> Post(std::string action, FormFields fields);
    Routine<> Ask(std::string action, FormFields fields, std::function<void(const LinkAnswer&)> onAnswer);
    void Trace(int devices);

    static inline bool adoptedThisLaunch = false;
    int lastSeenDevices = std::numeric_limits<std::int32_t>::min();
    std::map<std::string, int> devicesOf;  // by account
    int namesAsked = 0, nameHeld = 0;      // which of the names that were asked for is the player's
    struct Presented {
        std::string code;
        int devices = 0;  // known then
    };
    Presented unheard;  // without an answer: the backend may have it
};

}  // namespace tovrik
