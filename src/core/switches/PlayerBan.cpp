#include "core/switches/PlayerBan.h"

#include <algorithm>
#include <limits>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace tovrik {

namespace {

std::string Clean(std::string_view raw) {
    const std::string_view text = Trim(Trim(raw), "\"");
    return text == "null" ? "" : std::string(text);
}

std::string OrNone(const std::string& reason) { return reason.empty() ? "(aucun)" : reason; }

}  // namespace

void PlayerBan::Apply(std::string_view rawSeconds, std::string_view rawReason) {
    int seconds = 0;
    bool isReadable = false;
    if (const std::string text = Clean(rawSeconds); !text.empty()) {
        if (const auto value = ParseInt64(text)) {
            isReadable = true;
            // A ban for life may well be longer than what we count.
            seconds = static_cast<int>(std::clamp<std::int64_t>(*value, 0, std::numeric_limits<int>::max()));
        } else {
            Log::Warning("[Bannissement] Duree illisible : " + text + ". On laisse jouer.");
        }
    }
    Log::Info("[Bannissement] Reponse du serveur sur ce compte : " +
              (!isReadable   ? "rien (champ absent ou illisible)"
               : seconds > 0 ? Format("banni, {0} secondes restantes", seconds)
                             : "pas banni"));
    Settle(seconds, isReadable, Clean(rawReason));
}

void PlayerBan::Settle(int seconds, bool isResolved, const std::string& why) {
    const bool isBlocked = seconds > 0;
    if (blocked == isBlocked && secondsLeft == seconds && resolved == isResolved && reason == why) return;
    blocked = isBlocked;
    secondsLeft = seconds;
    resolved = isResolved;
    reason = why;
    Log::Info(std::string("[Bannissement] Mur : ") + (blocked ? "pose" : "non") + ". Motif : " + OrNone(reason) + ".");
    Changed.Raise();
}

std::string PlayerBan::Explain() {
    if (!resolved)
        return "Le serveur n'a rien dit de lisible sur ce compte (endpoint non deploye, migration non passee, ou pas "
               "d'identite Steam). On laisse jouer.";
    if (!blocked) return "Le serveur confirme que ce compte n'est pas banni.";
    return Format("Compte banni, {0} secondes restantes. ", secondsLeft) + "Motif : " + OrNone(reason) + ".";
}

void PlayerBan::ForceForTesting(int seconds, const std::string& why) { Settle(std::max(0, seconds), true, why); }

void PlayerBan::ResetState() {
    blocked = resolved = false;
    secondsLeft = 0;
    reason.clear();
    lastCheck = Never;
    Changed.Clear();
}

}  // namespace tovrik
