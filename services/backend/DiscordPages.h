// The pages that stand in for Discord in the player's browser.
#pragma once
#include <string>
#include <string_view>

#include "services/backend/Store.h"

namespace tovrik::standin {

// `state` is the secret in the address that a login was started with.
std::string AuthorizationPage(Store& store, std::string_view state);
std::string AuthorizationDecided(Store& store, std::string_view state, bool isAllowed);

// The invitation to the game's Discord server. `key` keeps other web pages from joining in the player's name.
std::string JoinPage(Store& store, std::string_view key);
std::string Joined(Store& store);

}  // namespace tovrik::standin
