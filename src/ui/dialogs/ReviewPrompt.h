// Asks the player for a review in the store: once ever, after some games, and only if one was played in this run. On
// phones the system asks; elsewhere the game does, in the menu or when the player leaves.
#pragma once
#include "engine/scene/Event.h"

namespace tovrik {

class ReviewPrompt {
public:
    static constexpr const char* AskedKey = "tovrik.review.asked";
    static constexpr int GamesRequired = 3;

    static void Hook();       // before the first scene loads
    static void ShowIfDue();  // when the main menu starts
    static bool AlreadyAsked();
    static void Forget();
    static void ResetState();

private:
    static bool ShouldAsk();
    static bool OnWantsToQuit();  // false: the invitation has opened instead
    static bool Open(bool quitsAfterwards);
    static void Finish();
    static void MarkAsked();
    static inline int gamesAtStartup = 0;
    static inline bool asking = false;  // because the player wants to quit
    static inline bool answered = false;
    static inline Subscription quitFilter;
};

}  // namespace tovrik
