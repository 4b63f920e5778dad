#include "backend/PlayerWins.h"

#include <algorithm>

#include "backend/TovrikSeason.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "gameplay/DevPlayerNames.h"
#include "networking/online/ProvisionalId.h"

namespace tovrik {

namespace {

struct Entry {
    std::string id;
    int wins = 0, rank = 0, countryRank = 0;
    std::string country;
    template <class F> void Fields(F& f) {
        f("id", id);
        f("wins", wins);
        f("rank", rank);
        f("countryRank", countryRank);
        f("country", country);
    }
};

struct Payload {
    bool success = false;
    std::string message;
    std::optional<std::vector<Entry>> wins;
    template <class F> void Fields(F& f) {
        f("success", success);
        f("message", message);
        f("wins", wins);
    }
};

bool IsUnknownToBackend(const std::string& id) {
    return id.empty() || id.find(',') != std::string::npos || id.starts_with(ProvisionalIdPrefix) ||
           DevPlayerNames::IsSimulated(id);
}

}  // namespace

void PlayerWins::Request(const std::vector<std::string>& playerIds, bool versus) {
    const auto season = TovrikSeason::Instance();
    std::vector<std::string> ids = playerIds;
    std::erase_if(ids, IsUnknownToBackend);
    if (!season || ids.empty()) return;
    const std::string mode = ModeName(versus), joined = Join(ids, ",");
    if (!pending.insert(Key(mode, joined)).second) return;
    season->Start(CallApi({.operation = "DorivSeason.php?action=GetWins",
                           .form = FormFields{{"ids", joined}, {"mode", mode}},
                           .timeoutSeconds = TimeoutSeconds},
                          [ids, mode](const ApiAnswer& answer) { Receive(answer, ids, mode); }));
}

void PlayerWins::Receive(const ApiAnswer& answer, const std::vector<std::string>& ids, const std::string& mode) {
    pending.erase(Key(mode, Join(ids, ",")));
    const auto payload = answer.ReadOrLog<Payload>("[Victoires] Non lues : ", "[Victoires] Reponse illisible : ");
    if (payload && !payload->success) Log::Info("[Victoires] Refusees par le serveur : " + payload->message);
    for (const std::string& id : ids) wins[Key(mode, id)] = 0;
    if (payload && payload->success && payload->wins) {
        for (const Entry& entry : *payload->wins) {
            if (entry.id.empty()) continue;
            wins[Key(mode, entry.id)] = std::max(0, entry.wins);
            ranks[entry.id] = {std::max(0, entry.rank), std::max(0, entry.countryRank), entry.country};
        }
        Log::Info(Format("[Victoires] {0} joueur(s) lus en {1}.", payload->wins->size(), mode));
    }
    Changed.Raise();
}

int PlayerWins::Get(const std::string& playerId, bool versus) {
    const auto found = wins.find(Key(ModeName(versus), playerId));
    return found == wins.end() ? 0 : found->second;
}

bool PlayerWins::Knows(const std::string& playerId, bool versus) {
    return wins.contains(Key(ModeName(versus), playerId));
}

std::optional<PlayerWins::Place> PlayerWins::TryGetRank(const std::string& playerId) {
    const auto found = ranks.find(playerId);
    if (found == ranks.end()) return std::nullopt;
    const Ranks& rank = found->second;
    if (rank.world > 0) return Place{rank.world, ""};
    if (rank.country > 0 && !rank.iso.empty()) return Place{rank.country, rank.iso};
    return std::nullopt;
}

void PlayerWins::ResetState() {
    wins.clear();
    ranks.clear();
    pending.clear();
    Changed.Clear();
}

}  // namespace tovrik
