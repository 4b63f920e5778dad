// What a character skin, an aura and a reveal animation have in common: an entry of a catalogue that ships with the
// game.
#pragma once
#include <string>

namespace tovrik {

struct Cosmetic {
    std::string Shows;        // a resource's path, or a clip's name; empty: nothing
    std::string RewardId;     // blank: the last part of what it shows is the id
    std::string DisplayName;  // blank: the id is shown
    std::string Icon;         // a picture's path among the resources
    bool CanBuy = false;      // the shop may offer it on its own while it is locked

    std::string Id() const;  // under which it is owned and chosen; empty: it can be neither
    std::string Label() const;

    template <class F> void Fields(F& f) {
        f("rewardId", RewardId);
        f("displayName", DisplayName);
        f("icon", Icon);
        f("canBuy", CanBuy);
    }
};

}  // namespace tovrik
