// The player's rights as a moderator or administrator, settled once a run. Phones have none: the level settles at 0.
#pragma once
#include <string>

#include "engine/scene/Event.h"

namespace tovrik {

class AdminAccess {
public:
    static constexpr int Moderator = 1, Full = 2;  // higher levels count as full

    static int Level() { return level; }
    static bool IsAdmin() { return level >= Moderator; }
    static bool IsFullAdmin() { return level >= Full; }
    static bool Resolved() { return resolved; }
    static inline Event<> Changed;  // at every settlement, whether or not the level differs

    static void Resolve();  // asks unless it is known or being asked
    static void Settle(int answered, const std::string& reason);
    static std::string Explain();  // for the log, in French

    static void ResetState();

private:
    static void Ask();
    static void OnLocalIdentityChanged();
    static inline int level = 0;
    static inline bool resolved = false, asking = false;
    static inline Subscription identity;
};

}  // namespace tovrik
