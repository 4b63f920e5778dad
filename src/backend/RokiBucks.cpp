#include "backend/RokiBucks.h"

#include <algorithm>

namespace tovrik {

bool RokiBucks::Owns(const std::string& itemType, const std::string& itemId) {
    return !itemType.empty() && !itemId.empty() && owned.contains(Key(itemType, itemId));
}

void RokiBucks::Apply(const State& state) {
    bool isChanged = !resolved || state.available != available || state.open != open || state.balance != balance;
    resolved = true;
    available = state.available;
    open = state.open;
    balance = std::max(0, state.balance);
    if (state.earned >= 0) earned = state.earned;
    if (state.spent >= 0) spent = state.spent;
    if (state.inventory && ReplaceOwned(*state.inventory)) isChanged = true;
    if (isChanged) Changed.Raise();
}

bool RokiBucks::ReplaceOwned(const std::vector<OwnedItem>& inventory) {
    std::set<std::string> fresh;
    for (const OwnedItem& item : inventory) {
        if (!item.itemType.empty() && !item.itemId.empty()) fresh.insert(Key(item.itemType, item.itemId));
    }
    if (fresh == owned) return false;
    owned = std::move(fresh);
    return true;
}

void RokiBucks::MarkUnavailable() {
    if (!resolved) available = open = false;
}

void RokiBucks::ResetState() {
    balance = earned = spent = 0;
    available = open = resolved = false;
    owned.clear();
    Changed.Clear();
}

}  // namespace tovrik
