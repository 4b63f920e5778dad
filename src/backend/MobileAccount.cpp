#include "backend/MobileAccount.h"

#include <algorithm>
#include <cctype>
#include <utility>
#include <vector>

#include "core/Deployment.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "engine/web/WebAddress.h"

namespace tovrik {

namespace {
constexpr std::string_view ProbeKey = "tovrik.account.probe";
}

// One entry, so that a token never stands beside the name of another account. Earlier versions kept the token alone.
std::string MobileAccount::Credential::Write() const { return token + "\n" + id + "\n" + backend; }

MobileAccount::Credential MobileAccount::Credential::Read(const std::string& kept) {
    std::vector<std::string> parts = Split(kept, '\n');
    parts.resize(3);
    return {.token = parts[0], .id = parts[1], .backend = parts[2]};
}

const MobileAccount::Credential& MobileAccount::Kept() {
    if (credential) return *credential;
    // Even earlier ones kept it among the settings.
    const std::string exposed = Settings::GetText(TokenKey);
    Credential kept = Credential::Read(exposed.empty() ? ProtectedStore::Get(TokenKey) : exposed);
    if (!kept.token.empty() && kept.id.empty()) {
        kept.id = Settings::GetText(IdKey);
        kept.backend = Deployment::Current().backendBaseUrl;
        if (ProtectedStore::Set(TokenKey, kept.Write()) && !exposed.empty()) {
            Settings::Delete(TokenKey);
            Settings::Save();
        }
    }
    return credential.emplace(std::move(kept));
}

// Without a backend nothing can be sent anywhere: the player keeps the name.
bool MobileAccount::IsOfThisBackend() {
    const std::string &own = Kept().backend, &current = Deployment::Current().backendBaseUrl;
    return own.empty() || current.empty() || HaveSameOrigin(own, current);
}

bool MobileAccount::IsId(std::string_view text) {
    return text.size() == 13 && text.front() == 'm' && std::ranges::all_of(text.substr(1), [](char letter) {
               return std::isxdigit(static_cast<unsigned char>(letter)) != 0;
           });
}

std::string MobileAccount::Id() { return IsOfThisBackend() ? Settings::GetText(IdKey) : std::string(); }
std::string MobileAccount::Handle() { return IsOfThisBackend() ? Settings::GetText(HandleKey) : std::string(); }

std::string MobileAccount::Token() {
    const std::string id = Id();
    return !id.empty() && Kept().id == id ? Kept().token : std::string();
}

bool MobileAccount::HasCredentials() { return !Id().empty() && !Handle().empty() && !Token().empty(); }

bool MobileAccount::Store(const std::string& id, const std::string& handle, const std::string& newToken) {
    if (id.empty() || handle.empty() || newToken.empty()) {
        Log::Warning("[Compte] Reponse incomplete du serveur : rien n'est enregistre.");
        return false;
    }
    Credential issued{.token = newToken, .id = id, .backend = Deployment::Current().backendBaseUrl};
    // Half an account would be claimed anew at once, again and again.
    if (!ProtectedStore::Set(TokenKey, issued.Write())) {
        Log::Warning("[Compte] Stockage protege indisponible : rien n'est enregistre.");
        return false;
    }
    credential = std::move(issued);
    Settings::Delete(TokenKey);
    Settings::SetText(IdKey, id);
    Settings::SetText(HandleKey, handle);
    Settings::Save();
    Log::Info("[Compte] Enregistre : " + handle + " (" + id + ").");
    Changed.Raise();
    return true;
}

bool MobileAccount::CanStore() {
    const bool hasRoom = ProtectedStore::Set(ProbeKey, std::string(1000, '-')) && Settings::Flush();
    ProtectedStore::Delete(ProbeKey);
    return hasRoom;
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
    credential.reset();
    Settings::Delete(TokenKey);
    Settings::Delete(IdKey);
    Settings::Delete(HandleKey);
    Settings::Save();
    Changed.Raise();
}

void MobileAccount::NotifyLost() {
    Log::Warning("[Compte] Le serveur ne connait plus ce compte : il est oublie ici aussi.");
    Forget();
    Lost.Raise();
}

void MobileAccount::ResetState() {
    credential.reset();
    Changed.Clear();
    Deleted.Clear();
    Lost.Clear();
}

}  // namespace tovrik
