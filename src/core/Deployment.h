// What a deployment of the game decides: addresses and the owner's account. Read from "Deployment.json" among the
// game's assets, which can be changed without a rebuild; "--backend ADDRESS" on the command line wins over it.
#pragma once
#include <string>

namespace tovrik {

struct Deployment {
    std::string backendBaseUrl;  // https, or http to this very machine; empty: no backend
    std::string ownerAccountId;
    std::string termsUrl;
    std::string privacyUrl;
    std::string discordInviteUrl;
    std::string androidStorePageUrl;
    std::string appleStorePageUrl;

    static const Deployment& Current();
    static void SetForTests(Deployment deployment);
    static void ResetState();  // the next read takes the file again

    template <class F> void Fields(F& f) {
        f("backendBaseUrl", backendBaseUrl);
        f("ownerAccountId", ownerAccountId);
        f("termsUrl", termsUrl);
        f("privacyUrl", privacyUrl);
        f("discordInviteUrl", discordInviteUrl);
        f("androidStorePageUrl", androidStorePageUrl);
        f("appleStorePageUrl", appleStorePageUrl);
    }
};

}  // namespace tovrik
