// Web pages in the system's browser.
#pragma once
#include <string>

#include "core/Deployment.h"
#include "engine/device/Device.h"
#include "engine/web/Http.h"

namespace tovrik {

struct WebPage {
    // False, and nothing happens, for anything but https, or http to this very machine.
    static bool Open(const std::string& url) { return IsSecureAddress(url) && Device().OpenWebAddress(url); }
    // For an address with a key in it, such as that of a login.
    static bool OpenSecret(const std::string& url) { return IsSecureAddress(url) && Device().OpenSecretAddress(url); }
};

// The game's community server.
struct DiscordInvite {
    static const std::string& Url() { return Deployment::Current().discordInviteUrl; }
};

}  // namespace tovrik
