// Making players and letting their devices in.
#pragma once
#include <string>
#include <string_view>

#include "services/backend/BackendServer.h"
#include "services/backend/Store.h"

namespace tovrik::standin {

// Why this handle can't be taken ("handle_invalid", "handle_reserved", "handle_taken"); empty when it can. A player's
// own handle is free to that player.
std::string HandleProblem(Store& store, std::string_view handle, std::string_view player = {});

std::string FreeInviteCode(Store& store);  // a new one, which no other player has

// A player with an account and the wallet every newcomer gets. The handle must be free.
BackendAccount CreatePlayer(Store& store, std::string_view handle, std::string_view platform);

// A new token for an account; its older ones stay good for a while, since two devices' answers may cross.
std::string IssueToken(Store& store, std::string_view account);

std::string PlayerOf(Store& store, std::string_view account);  // empty when there is no such account

// A ban outlives the account: whoever comes back with a device or the Discord account of a deleted player is banned for
// the rest of that player's time.
void LeaveBan(Store& store, std::string_view player);   // who is about to be deleted
void TakeUpBan(Store& store, std::string_view player);  // who has come with a device or a Discord account

// Nobody is this player any more, and all that the player has goes. What is very much goes by and by, with the calls
// that follow: all others wait while one deletes.
void LetGo(Store& store, std::string_view player);
void DeleteSomeLeftBehind(Store& store);

// All that `from` has goes to `to`, its devices included; `from` is no more. Gives the RokiBucks moved.
int MergePlayers(Store& store, std::string_view from, std::string_view to);

}  // namespace tovrik::standin
