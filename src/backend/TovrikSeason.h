// The client of the season: reads it into SeasonPass, reports finished matches for XP, and claims rewards. Cards and
// wins of players run their requests on it, too.
//
// Every operation returns at once. One with a callback calls it exactly once, on the main thread, within the call
// itself when nothing has to be asked. Nothing is retried but the report of a match.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "backend/Api.h"
#include "core/Moment.h"
#include "engine/scene/PersistentSingleton.h"

namespace tovrik {

enum class ClaimResult : std::uint8_t { Success = 0, Locked = 1, NeedsPremium = 2, Unavailable = 3, Failed = 4 };

class TovrikSeason final : public PersistentSingleton<TovrikSeason> {
public:
    static constexpr double FreshSeconds = 30;

    static void Install();  // once the first scene has loaded

    // Calls back once SeasonPass is up to date, or couldn't be brought up to date. Forced: however fresh it is.
    void Refresh(Callback<void()> onDone = {}, bool force = false);

    // `placement` is from 1, `tableScores` is "id:score;id:score", `mode` is "classic" or "versus". The backend counts
    // each game of a room once.
    void ReportMatch(int placement, int playerCount, int score, int rounds, const std::string& tableScores = {},
                     const std::string& mode = {}, bool won = false);

    void Claim(int tier, bool premium, Callback<void(ClaimResult)> onDone);
    void ClaimAll(Callback<void(int claimed, int rokiBucks)> onDone);  // 0 and 0 on any failure

private:
    void OnSingletonAwake() override;
    Routine<> Read();
    void ReadAgain();
    Routine<> Report(FormFields match, std::string room, std::string description);

    bool isReading = false, mustReadAgain = false;
    Moment readAt;
    std::string readFor;  // the player whose season that was
    std::vector<Callback<void()>> waiters;
};

}  // namespace tovrik
