// What a character skin, an aura and a reveal animation have in common: an entry of a catalogue that ships with the
// game.
#pragma once
#include <string>

namespace tovrik {

struct Cosmetic {
    std::string shows;        // a resource's path, or a clip's name; empty: nothing
    std::string rewardId;     // blank: the last part of what it shows is the id
    std::string displayName;  // or the key of one in every language; blank: the id is shown
    std::string icon;         // a picture's path among the resources
    bool canBuy = false;      // the shop may offer it on its own while it is locked

    std::string Id() const;  // under which it is owned and chosen; empty: it can be neither
    std::string Label() const;

    template <class F> void Fields(F& f) {
        f("rewardId", rewardId);
        f("displayName", displayName);
        f("icon", icon);
        f("canBuy", canBuy);
    }
};

}  // namespace tovrik
