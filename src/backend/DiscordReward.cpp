#include "backend/DiscordReward.h"

#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"

namespace tovrik {

namespace {

void SaveAndTell() {
    Settings::Save();
    DiscordReward::Changed.Raise();
}

void DeleteLink() {
    for (const std::string_view key :
         {DiscordReward::LoggedInKey, DiscordReward::JoinedKey, DiscordReward::UserIdKey, DiscordReward::UserNameKey}) {
        Settings::Delete(key);
    }
}

}  // namespace

bool DiscordReward::LoggedIn() { return Settings::GetInt(LoggedInKey) == 1; }
bool DiscordReward::JoinedServer() { return Settings::GetInt(JoinedKey) == 1; }
bool DiscordReward::Earned() { return Settings::GetInt(EarnedKey) == 1; }
std::string DiscordReward::UserId() { return Settings::GetText(UserIdKey); }
std::string DiscordReward::UserName() { return Settings::GetText(UserNameKey); }

void DiscordReward::MarkLoggedIn(const std::string& userId, const std::string& userName) {
    if (IsBlank(userId)) {
        Log::Warning("[Discord] Connexion ignoree : aucun identifiant d'utilisateur.");
        return;
    }
    const bool isKnown = LoggedIn() && UserId() == userId && UserName() == userName;
    Settings::SetInt(LoggedInKey, 1);
    Settings::SetText(UserIdKey, userId);
    Settings::SetText(UserNameKey, userName);
    Settings::Save();
    if (!isKnown) Changed.Raise();
}

void DiscordReward::MarkJoined() {
    if (JoinedServer()) return;
    Settings::SetInt(JoinedKey, 1);
    Settings::SetInt(EarnedKey, 1);
    Settings::Save();
    Log::Info("[Discord] Serveur rejoint : le personnage exclusif est ouvert.");
    Changed.Raise();
}

void DiscordReward::MarkEarned() {
    if (Earned()) return;
    Settings::SetInt(EarnedKey, 1);
    SaveAndTell();
}

void DiscordReward::Unlink() {
    if (!LoggedIn() && !JoinedServer()) return;
    if (Unlocked()) Settings::SetInt(EarnedKey, 1);
    DeleteLink();
    Settings::Save();
    Log::Info("[Discord] Compte delie. Le personnage reste acquis.");
    Changed.Raise();
}

void DiscordReward::Forget() {
    if (!Settings::Has(LoggedInKey) && !Settings::Has(JoinedKey) && !Settings::Has(EarnedKey)) return;
    DeleteLink();
    Settings::Delete(EarnedKey);
    SaveAndTell();
}

}  // namespace tovrik
