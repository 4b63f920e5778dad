#include "services/backend/Money.h"

namespace tovrik::standin {

Wallet WalletOf(Store& store, std::string_view player) {
    store.database.Write(
        "UPDATE players SET (balance, spent) = (SELECT coalesce(sum(amount), 0), "
        "coalesce(sum(CASE WHEN reason IN ('purchase', 'stake', 'refund') THEN -amount ELSE 0 END), 0) "
        "FROM ledger WHERE player = players.id) WHERE id = ? AND balance IS NULL",
        player);
    const auto sums = store.database.First("SELECT balance, spent FROM players WHERE id = ?", player);
    if (!sums) return {};
    const int balance = sums->Int(0);
    const int spent = sums->Int(1);
    return {.balance = balance, .earned = balance + spent, .spent = spent};
}

bool Book(Store& store, std::string_view player, const Movement& movement) {
    return store.database.Write(
               "INSERT OR IGNORE INTO ledger (player, reason, reference, amount, at) VALUES (?, ?, ?, ?, ?)", player,
               movement.reason, movement.reference, movement.amount, store.Now()) == 1;
}

void Grant(Store& store, std::string_view player, std::string_view itemType, std::string_view itemId) {
    store.database.Write("INSERT OR IGNORE INTO inventory (player, item_type, item_id) VALUES (?, ?, ?)", player,
                         itemType, itemId);
}

bool Owns(Store& store, std::string_view player, std::string_view itemType, std::string_view itemId) {
    return store.database
        .First("SELECT 1 FROM inventory WHERE player = ? AND item_type = ? AND item_id = ?", player, itemType, itemId)
        .has_value();
}

Record InventoryOf(Store& store, std::string_view player) {
    Record inventory = Record::array();
    for (const Row& item : store.database.Read(
             "SELECT item_type, item_id FROM inventory WHERE player = ? ORDER BY item_type, item_id", player))
        inventory.push_back({{"itemType", item.Text(0)}, {"itemId", item.Text(1)}});
    return inventory;
}

}  // namespace tovrik::standin
