#include "core/session/SaveReset.h"

#include <optional>

#include "backend/DiscordReward.h"
#include "backend/MobileAccount.h"
#include "backend/PlayerProgress.h"
#include "backend/ReferralReward.h"
#include "core/choices/AuraPreference.h"
#include "core/choices/CharacterPreference.h"
#include "core/choices/RevealAnimationPreference.h"
#include "engine/base/DateTime.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Settings.h"

namespace tovrik {

namespace {

// Midnight UTC of a day written exactly as yyyy-MM-dd.
std::optional<DateTime> ParseDay(std::string_view text) {
    constexpr std::string_view form = "0000-00-00";
    if (text.size() != form.size()) return std::nullopt;
    for (std::size_t i = 0; i < form.size(); ++i) {
        const bool fits = form[i] == '-' ? text[i] == '-' : text[i] >= '0' && text[i] <= '9';
        if (!fits) return std::nullopt;
    }
    const auto number = [&](std::size_t from, std::size_t length) {
        return ParseInt32(text.substr(from, length)).value_or(0);
    };
    const DateTime::Parts day{number(0, 4), number(5, 2), number(8, 2), 0, 0, 0};
    const DateTime moment = DateTime::FromParts(day);
    const DateTime::Parts back = moment.ToParts();  // differs for days that no calendar has
    if (back.year != day.year || back.month != day.month || back.day != day.day) return std::nullopt;
    return moment;
}

bool IsStamped() { return Settings::GetText(SaveReset::StampKey) == SaveReset::ResetBefore; }

struct DiscordMarks {
    bool isLoggedIn = DiscordReward::LoggedIn(), isMember = DiscordReward::JoinedServer();
    bool isUnlocked = DiscordReward::Unlocked();
    std::string userId = DiscordReward::UserId(), userName = DiscordReward::UserName();

    void PutBack() const {
        if (isLoggedIn) DiscordReward::MarkLoggedIn(userId, userName);
        if (isMember) DiscordReward::MarkJoined();
        if (isUnlocked) DiscordReward::MarkEarned();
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
    // These tell their listeners what was lost, which they can only say while it is still there.
    CharacterPreference::Forget();
    RevealAnimationPreference::Forget();
    AuraPreference::Forget();
    PlayerProgress::Forget();
    ReferralReward::Forget();
    Settings::DeleteAll();
    ProtectedStore::Delete(MobileAccount::TokenKey);
    if (!ResetBefore.empty()) Settings::SetText(StampKey, ResetBefore);
    discord.PutBack();
    Settings::Save();
    Log::Info("[Remise a zero] Sauvegarde locale effacee : " + reason + "." +
              (discord.isLoggedIn || discord.isMember ? " Lien Discord conserve." : ""));
    Happened.Raise();
}

void SaveReset::ResetState() {
    ResetBefore = ReleaseDate;
    Happened.Clear();
}

}  // namespace tovrik
