// Tells the player what became of the account, as soon as a screen is there to say it on: that it was deleted on
// another device, that this one has no room to keep one, or that none could be made.
#pragma once

namespace tovrik {

struct AccountNotices {
    static void Install();  // before the account is looked for
};

}  // namespace tovrik
