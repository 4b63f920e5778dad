// Makes the backend's account the player's identity on phones: applies the stored one, and claims one under the
// player's name when the device has none.
#pragma once
#include <string>

#include "engine/scene/Component.h"

namespace tovrik {

class MobileIdentity {
public:
    static void Install();  // before the first scene, and after the save reset, which may take the account away
    static void ResetState();

    static inline Event<std::string> AccountUnavailable;  // no account could be claimed; with the error's slug

    static void Apply();
    static void Claim();  // once a run, and once after each deletion of the account
    static void OnDeleted();

private:
    static constexpr int MostNames = 4;  // that a claim tries
    static void ClaimUnderName(int namesLeft);
    static inline Ref<Component> listener;  // to the account's changes
    static inline bool claimed = false;
};

}  // namespace tovrik
