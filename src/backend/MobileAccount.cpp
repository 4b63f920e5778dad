#include "backend/MobileAccount.h"

#include "engine/base/Log.h"
#include "engine/base/Settings.h"

namespace tovrik {

std::string MobileAccount::Id() { return Settings::GetText(IdKey); }
std::string MobileAccount::Handle() { return Settings::GetText(HandleKey); }

std::string MobileAccount::Token() {
    if (Id().empty()) return {};  // a token is worth nothing without its account
    if (!token) {
        // Earlier versions kept it among the settings.
        const std::string exposed = Settings::GetText(TokenKey);
        if (exposed.empty()) {
            token = ProtectedStore::Get(TokenKey);
        } else {
            token = exposed;
            if (ProtectedStore::Set(TokenKey, exposed)) {
                Settings::Delete(TokenKey);
                Settings::Save();
            }
        }
    }
    return *token;
}

bool MobileAccount::HasCredentials() { return !Id().empty() && !Handle().empty() && !Token().empty(); }

void MobileAccount::Store(const std::string& id, const std::string& handle, const std::string& newToken) {
    if (id.empty() || handle.empty() || newToken.empty()) {
        Log::Warning("[Compte] Reponse incomplete du serveur : rien n'est enregistre.");
        return;
    }
    // Half an account would be claimed anew at once, again and again.
    if (!ProtectedStore::Set(TokenKey, newToken)) {
        Log::Warning("[Compte] Stockage protege indisponible : rien n'est enregistre.");
        return;
    }
    token = newToken;
    Settings::Delete(TokenKey);
    Settings::SetText(IdKey, id);
    Settings::SetText(HandleKey, handle);
    Settings::Save();
    Log::Info("[Compte] Enregistre : " + handle + " (" + id + ").");
    Changed.Raise();
}

void MobileAccount::RenameTo(const std::string& handle) {
    if (handle.empty() || !HasCredentials()) return;
    Settings::SetText(HandleKey, handle);
    Settings::Save();
    Changed.Raise();
}

void MobileAccount::Forget() {
    if (Id().empty()) return;
    ProtectedStore::Delete(TokenKey);
    token.reset();
    Settings::Delete(TokenKey);
    Settings::Delete(IdKey);
    Settings::Delete(HandleKey);
    Settings::Save();
    Changed.Raise();
}

void MobileAccount::ResetState() {
    token.reset();
    Changed.Clear();
    Deleted.Clear();
}

}  // namespace tovrik
