/*
 * Holds the backend's last word on the player's ban and tells listeners when it changes. Raw
 * fields pass through Apply, which reads them, to Settle, which stores the four values together
 * and raises Changed; the testing call enters at Settle. VerifyBeforePlay and CheckAfterKick ask
 * the backend for a newer answer. A missing or unreadable duration leaves the player unblocked and
 * the state unresolved.
 */
#include "core/switches/PlayerBan.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "backend/TovrikBackend.h"
#include "core/scenes/SceneNames.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/scene/Scenes.h"
#include "localization/Localized.h"

namespace tovrik {

namespace {

std::string Clean(std::string_view raw) {
    // White space goes first, since quotes can only be stripped once they are at the ends. A bare
    // null counts as a missing field.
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
            // Zero and negative numbers are readable too: they become 0, a confirmed "not banned",
            // unlike a field that says nothing.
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
    // Any of the four differing is news, even a duration that merely got shorter, so listeners may
    // be called while the ban itself stands.
    if (blocked == isBlocked && secondsLeft == seconds && resolved == isResolved && reason == why) return;
    blocked = isBlocked;
    secondsLeft = seconds;
    resolved = isResolved;
    reason = why;
    Log::Info(std::string("[Bannissement] Mur : ") + (blocked ? "pose" : "non") + ". Motif : " + OrNone(reason) + ".");
    Changed.Raise();
}

void PlayerBan::VerifyBeforePlay(const Callback<void()>& onDone) {
    const bool canAsk = world && !world->quitting && TovrikBackend::Exists();
    // A known ban needs no question, and without a live world or backend none can be put. The
    // callback runs in these cases too, so the caller must read Blocked() afterwards.
    if (blocked || !canAsk || lastCheck.IsWithin(FreshSeconds)) return onDone();
    // The 60 seconds count from the asking, not from the answer.
    lastCheck = Moment::Now();
    TovrikBackend::Instance()->RefreshBanStatus(onDone);
}

// Ignores FreshSeconds and leaves lastCheck alone, because a ban may have come since the last
// check.
void PlayerBan::CheckAfterKick() {
    if (blocked || Scenes::Active() == SceneNames::Results) return;
    if (const Ref<TovrikBackend> backend = TovrikBackend::Instance()) backend->RefreshBanStatus();
}

std::string PlayerBan::Describe(int seconds) {
    constexpr float minute = 60, hour = 3600, day = 86'400;
    // 3601 s is already 2 hours, while 3599 s is still below an hour and gives 60 minutes.
    const auto count = [&](float unit) { return static_cast<int>(std::ceil(static_cast<float>(seconds) / unit)); };
    if (static_cast<float>(seconds) >= day) return Plural(count(day), "ban.day", "ban.days");
    if (static_cast<float>(seconds) >= hour) return Plural(count(hour), "ban.hour", "ban.hours");
    return Plural(std::max(1, count(minute)), "ban.minute", "ban.minutes");
}

std::string PlayerBan::Plural(int count, std::string_view singularKey, std::string_view pluralKey) {
    return Localized::Format(count < 2 ? singularKey : pluralKey, count);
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
    lastCheck = {};
    Changed.Clear();
}

}  // namespace tovrik
