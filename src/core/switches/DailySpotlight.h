// Congratulates the player, once a day, on own packs that are among today's selection.
#pragma once
#include <string>
#include <vector>

#include "engine/scene/Callback.h"
#include "engine/scene/Event.h"

namespace tovrik {

struct WorkshopEntry;

class DailySpotlight {
public:
    using Celebration = Callback<void(const std::vector<std::string>& titles)>;
    static constexpr const char* CelebratedKey = "tovrik.daily.celebrated";  // the last day of a congratulation

    // Once a run, as soon as there is a workshop. Calls back later, if at all.
    static void Detect(const Celebration& celebrate);
    static void WhenSelectionKnown(Callback<void()> then);
    static void Celebrate(const std::vector<WorkshopEntry>& own, const Celebration& celebrate);
    static void Forget();
    static void ResetState();

private:
    static inline bool hasLooked = false;
    static inline Subscription selection;
};

}  // namespace tovrik
