#include "ui/flow/LobbyStart.h"

#include <cmath>
#include <limits>

#include "gameplay/TableSettings.h"
#include "localization/Localized.h"

namespace tovrik {

bool LobbyTable::CanStart() const {
    if (!isHost || isMigrating || players < minPlayers || !teamsReady || lacksContent || othersWaiting > 0)
        return false;
    return chosenThemes == 0 || chosenThemes >= TableSettings::MinThemesFor(plannedRounds);
}

std::string LobbyTable::Hint() const {
    const int minThemes = TableSettings::MinThemesFor(plannedRounds);
    if (isMigrating) return Localized::Get("game.hostMigrating");
    if (!unreachable.empty()) return Localized::Format("lobby.youAreMissing", unreachable);
    if (lacksContent) return Localized::Get("lobby.missingContent");
    if (othersWaiting == 1) return Localized::Get("lobby.oneWaiting");
    if (othersWaiting > 1) return Localized::Format("lobby.manyWaiting", othersWaiting);
    if (!isHost) return Localized::Get("lobby.waitingHost");
    if (chosenThemes > 0 && chosenThemes < minThemes)
        return Localized::Format("lobby.needThemes", minThemes, plannedRounds);
    if (players < minPlayers) return Localized::Format("lobby.needPlayers", minPlayers);
    if (!teamsReady) return Localized::Get("lobby.needTeams");
    return Localized::Format("lobby.readyWhenYouAre", players, maxPlayers);
}

std::int32_t GameSeed(int players, double secondsSinceStart) {
    using Limits = std::numeric_limits<std::int32_t>;
    const float milliseconds = static_cast<float>(secondsSinceStart) * 1000.0f;
    constexpr float tooMuch = 2147483648.0f;  // the first that doesn't fit
    std::int32_t moment = Limits::min();
    if (std::isfinite(milliseconds) && milliseconds > -tooMuch)
        moment = milliseconds >= tooMuch ? Limits::max() : static_cast<std::int32_t>(milliseconds);
    const auto distance = moment < 0 ? 0u - static_cast<std::uint32_t>(moment) : static_cast<std::uint32_t>(moment);
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(players) + distance + 1u);
}

}  // namespace tovrik
