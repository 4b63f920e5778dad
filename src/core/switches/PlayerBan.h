// Whether a moderator has banned the local player, for how long and why, as the backend last said. In doubt the player
// may play.
#pragma once
#include <string>
#include <string_view>

#include "core/Moment.h"
#include "engine/scene/Callback.h"
#include "engine/scene/Event.h"

namespace tovrik {

class PlayerBan {
public:
    static constexpr std::string_view ColumnKey = "ban_seconds", CamelKey = "banSeconds";
    static constexpr std::string_view ReasonColumnKey = "ban_reason", ReasonCamelKey = "banReason";
    static constexpr double FreshSeconds = 60;

    static bool Blocked() { return blocked; }
    static int SecondsLeft() { return secondsLeft; }       // as of the last answer: it isn't counted down
    static const std::string& Reason() { return reason; }  // the server's short name for it, or empty
    static bool Resolved() { return resolved; }            // the last answer said something readable
    static inline Event<> Changed;

    // Both fields as they stand in an answer, quotes included; empty for missing ones.
    static void Apply(std::string_view rawSeconds, std::string_view rawReason);
    static void Settle(int seconds, bool isResolved, const std::string& why);

    // Calls back once it is as sure as it gets whether the player may play: at once, or after asking the backend.
    static void VerifyBeforePlay(const Callback<void()>& onDone);
    static void CheckAfterKick();  // the player was thrown out of a room: a ban may be why

    static std::string Describe(int seconds);  // "2 days", in the player's language
    static std::string Plural(int count, std::string_view singularKey, std::string_view pluralKey);
    static std::string Explain();  // for the log, in French

    static void ForceForTesting(int seconds, const std::string& why = "");
    static void ResetState();

private:
    static inline bool blocked = false, resolved = false;
    static inline int secondsLeft = 0;
    static inline std::string reason;
    static inline Moment lastCheck;
};

}  // namespace tovrik
