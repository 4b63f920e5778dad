// The way to the game's community on Discord: its invitation, in the browser.
#pragma once
#include "core/native/WebPage.h"

namespace tovrik {

struct DiscordPanel {
    static void Open() { OpenOrInvite(); }
    static void OpenOrInvite() { WebPage::Open(DiscordInvite::Url()); }
};

}  // namespace tovrik
