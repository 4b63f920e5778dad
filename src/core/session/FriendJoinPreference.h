// Whether friends may join the room that this player is in.
#pragma once
#include <string_view>

#include "engine/base/Settings.h"
#include "engine/scene/Event.h"

namespace tovrik {

class FriendJoinPreference {
public:
    static constexpr std::string_view Key = "tovrik.friends.canJoinMe";

    static bool Allowed() { return Settings::GetBool(Key, true); }
    static void SetAllowed(bool isAllowed) {
        if (isAllowed == Allowed()) return;
        Settings::SetBool(Key, isAllowed);
        Settings::Save();
        Changed.Raise();
    }
    static void Forget() {
        Settings::Delete(Key);
        Settings::Save();
        Changed.Raise();
    }
    static inline Event<> Changed;
};

}  // namespace tovrik
