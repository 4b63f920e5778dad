// The seasonal event: while the server holds its window open, some games become a Halloween night. Whoever starts a
// game draws; the other players learn it from the match state.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/scene/Event.h"

namespace tovrik {

class HalloweenEvent {
public:
    static constexpr std::string_view SecondsKey = "halloweenSeconds", RateKey = "halloweenRate";
    static constexpr int DefaultRate = 33;
    static constexpr std::string_view CategorySlug = "halloween", VoicyPrefix = "voicy-";

    static bool Active();  // the window is open
    static float SecondsLeft();
    static int Rate() { return rate; }  // percentage of games
    static bool IsNight();              // this game is one
    static inline Event<> Changed;      // the server opened or closed the window

    static void Apply(std::string_view rawSeconds, std::string_view rawRate);
    static float ParseNumber(std::string_view raw, float fallback);
    static bool Roll();                          // once a game; a selected Halloween pack always makes a night
    static void Follow();                        // the host's draw, which holds while another host is looked for, too
    static std::string SelectedHalloweenPack();  // its theme id, or empty
    static void ForceForTesting(std::optional<bool> night);

    static void ResetState();

private:
    static constexpr double Closed = -1;
    static inline double end = Closed;  // on the clock of real seconds since the start
    static inline int rate = DefaultRate;
    static inline bool localNight = false;
    static inline std::optional<bool> forced;
};

}  // namespace tovrik
