// The wallets. Every movement of RokiBucks is one line of a ledger, named by its reason and what it was for; a name can
// stand there once, so repeating a request can neither pay nor take twice. A balance is the sum of the lines.
#pragma once
#include <string>
#include <string_view>

#include "services/backend/Store.h"

namespace tovrik::standin {

struct Wallet {
    int balance = 0;
    int earned = 0;  // ever
    int spent = 0;   // ever, less what was given back
};

Wallet WalletOf(Store& store, std::string_view player);
inline int BalanceOf(Store& store, std::string_view player) { return WalletOf(store, player).balance; }

struct Movement {
    std::string_view reason;     // "purchase", "stake" and "refund" count as spending, the others as earnings
    std::string_view reference;  // what for: with the reason, unique for the player
    std::int64_t amount = 0;     // below 0: taken
};

// False when this movement was booked before; nothing changes then.
bool Book(Store& store, std::string_view player, const Movement& movement);

class Call;
void RefundForgottenStakes(Call& call);  // of whoever calls; before the wallet is told

void Grant(Store& store, std::string_view player, std::string_view itemType, std::string_view itemId);
bool Owns(Store& store, std::string_view player, std::string_view itemType, std::string_view itemId);
Record InventoryOf(Store& store, std::string_view player);

}  // namespace tovrik::standin
