// The player's wallet and what they own, as the backend last told. Only the backend's answers write it, and nothing of
// it is kept on the device.
#pragma once
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/Event.h"

namespace tovrik {

struct OwnedItem {
    std::string itemType, itemId;
    template <class F> void Fields(F& f) {
        f("itemType", itemType);
        f("itemId", itemId);
    }
};

class RokiBucks {
public:
    struct State {
        bool available = false;  // there is a wallet and a shop for this player
        bool open = false;       // the shop sells
        int balance = 0;
        std::optional<std::vector<OwnedItem>> inventory{};  // none: what is owned stays as it was
        int earned = -1, spent = -1;                        // below 0: likewise
    };

    static int Balance() { return balance; }  // never below 0
    static int LifetimeEarned() { return earned; }
    static int LifetimeSpent() { return spent; }
    static bool Available() { return available; }
    static bool Open() { return open; }
    static bool Resolved() { return resolved; }  // the backend has answered in this run
    static inline Event<> Changed;               // of anything but the lifetime counters

    static const std::set<std::string>& Owned() { return owned; }  // by Key
    static std::string Key(const std::string& itemType, const std::string& itemId) { return itemType + "/" + itemId; }
    static bool Owns(const std::string& itemType, const std::string& itemId);
    static bool CanAfford(int price) { return price > 0 && balance >= price; }

    static void Apply(const State& state);
    static void ApplyBalance(int amount) { Apply({.available = true, .open = open, .balance = amount}); }
    static void MarkUnavailable();  // the wallet couldn't be read: what is known from before still counts
    static void ForceForTesting(int amount, bool isAvailable, bool isOpen) { Apply({isAvailable, isOpen, amount}); }
    static void ResetState();

private:
    static bool ReplaceOwned(const std::vector<OwnedItem>& inventory);
    static inline int balance = 0, earned = 0, spent = 0;
    static inline bool available = false, open = false, resolved = false;
    static inline std::set<std::string> owned;
};

}  // namespace tovrik
