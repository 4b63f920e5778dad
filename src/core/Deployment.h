// What a deployment of the game decides: addresses and the owner's account. Read from "Deployment.json" among the
// game's assets, which can be changed without a rebuild; "--backend ADDRESS" on the command line wins over it.
#pragma once
#include <string>

namespace tovrik {

struct Deployment {
    std::string BackendBaseUrl;  // https, or http to this very machine; empty: no backend
    std::string OwnerAccountId;
    std::string TermsUrl;
    std::string PrivacyUrl;
    std::string DiscordInviteUrl;
    std::string AndroidStorePageUrl;
    std::string AppleStorePageUrl;

    static const Deployment& Current();
    static void SetForTests(Deployment deployment);
    static void ResetState();  // the next read takes the file again

    template <class F> void Fields(F& f) {
        f("backendBaseUrl", BackendBaseUrl);
        f("ownerAccountId", OwnerAccountId);
        f("termsUrl", TermsUrl);
        f("privacyUrl", PrivacyUrl);
        f("discordInviteUrl", DiscordInviteUrl);
        f("androidStorePageUrl", AndroidStorePageUrl);
        f("appleStorePageUrl", AppleStorePageUrl);
    }
};

}  // namespace tovrik
