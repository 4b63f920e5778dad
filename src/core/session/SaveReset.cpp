#include "core/session/SaveReset.h"

#include <optional>

#include "engine/base/DateTime.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Settings.h"

namespace tovrik {

namespace {

constexpr std::string_view AccountTokenKey = "tovrik.account.token";

// Midnight UTC of a day written exactly as yyyy-MM-dd.
std::optional<DateTime> ParseDay(std::string_view text) {
    constexpr std::string_view form = "0000-00-00";
    if (text.size() != form.size()) return std::nullopt;
    for (std::size_t i = 0; i < form.size(); ++i) {
        const bool fits = form[i] == '-' ? text[i] == '-' : text[i] >= '0' && text[i] <= '9';
        if (!fits) return std::nullopt;
    }
    const DateTime::Parts day{
        *ParseInt32(text.substr(0, 4)), *ParseInt32(text.substr(5, 2)), *ParseInt32(text.substr(8, 2)), 0, 0, 0};
    const DateTime moment = DateTime::FromParts(day);
    const DateTime::Parts back = moment.ToParts();  // differs for days that no calendar has
    if (back.year != day.year || back.month != day.month || back.day != day.day) return std::nullopt;
    return moment;
}

bool IsStamped() { return Settings::GetText(SaveReset::StampKey) == SaveReset::ResetBefore; }

// What the device remembers of the player's Discord link.
struct DiscordMarks {
    bool isLoggedIn = Settings::GetInt("tovrik.discord.login") == 1;
    bool hasJoined = Settings::GetInt("tovrik.discord.joined") == 1;
    bool isUnlocked = Settings::GetInt("tovrik.discord.earned") == 1 || (isLoggedIn && hasJoined);
    std::string userId = Settings::GetText("tovrik.discord.userId");
    std::string userName = Settings::GetText("tovrik.discord.userName");

    bool IsLinked() const { return isLoggedIn || hasJoined; }
    void PutBack() const {
        if (isLoggedIn) {
            Settings::SetInt("tovrik.discord.login", 1);
            Settings::SetText("tovrik.discord.userId", userId);
            Settings::SetText("tovrik.discord.userName", userName);
        }
        if (hasJoined) Settings::SetInt("tovrik.discord.joined", 1);
        if (hasJoined || isUnlocked) Settings::SetInt("tovrik.discord.earned", 1);
    }
};

}  // namespace

void SaveReset::ApplyReleaseRule() {
    if (ResetBefore.empty() || IsStamped()) return;
    const std::optional<DateTime> release = ParseDay(ResetBefore);
    if (!release) {
        Log::Error("[Remise a zero] Date de sortie illisible : '" + ResetBefore +
                   "'. Format attendu : yyyy-MM-dd. Aucune sauvegarde n'est touchee.");
        return;
    }
    if (Clock::UtcNow() >= *release) Wipe("sauvegarde anterieure a la sortie du " + ResetBefore);
}

void SaveReset::NotifyChannel(bool isPlaytest) {
    if (isPlaytest) {
        Settings::SetInt(PlaytestSeenKey, 1);
        Settings::Save();
    } else if (!ResetBefore.empty() && !IsStamped()) {
        Wipe("premier lancement du jeu officiel, sauvegarde d'avant la sortie");
    } else if (Settings::GetInt(PlaytestSeenKey) == 1) {
        Wipe("passage du playtest au jeu complet");
    }
}

void SaveReset::Wipe(const std::string& reason) {
    const DiscordMarks discord;
    Settings::DeleteAll();
    ProtectedStore::Delete(AccountTokenKey);
    if (!ResetBefore.empty()) Settings::SetText(StampKey, ResetBefore);
    discord.PutBack();
    Settings::Save();
    Log::Info("[Remise a zero] Sauvegarde locale effacee : " + reason + "." +
              (discord.IsLinked() ? " Lien Discord conserve." : ""));
    Happened.Raise();
}

void SaveReset::ResetState() {
    ResetBefore = ReleaseDate;
    Happened.Clear();
}

}  // namespace tovrik
