// Tells the player what has become of a prize: won, or given back and why.
#pragma once
#include <string>

#include "engine/scene/Event.h"

namespace tovrik {

class PrizeAnnouncer {
public:
    static void Install();  // once the first scene has loaded
    static void ResetState();

    struct Notice {
        std::string name;  // for the log
        std::string title, message, caption;
        int amount = 0;  // RokiBucks
        bool hasSound = true;
    };
    static void Announce(const Notice& notice);  // once it is its turn in the menu; coins fly to the balance

private:
    static inline Subscription won, refunded;
};

}  // namespace tovrik
