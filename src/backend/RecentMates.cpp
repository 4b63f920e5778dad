#include "backend/RecentMates.h"

#include "backend/TovrikBackend.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace tovrik {

namespace {

struct PlayerRow {
    std::string id, name;
    std::int64_t secondsAgo = 0;
    int games = 0;
    template <class F> void Fields(F& f) {
        f("id", id);
        f("name", name);
        f("secondsAgo", secondsAgo);
        f("games", games);
    }
};

struct Payload {
    bool available = false;
    std::vector<PlayerRow> players;
    template <class F> void Fields(F& f) {
        f("available", available);
        f("players", players);
    }
};

}  // namespace

std::int64_t RecentMates::Mate::SecondsAgo() const { return secondsAgoThen + ToInt64(receivedAt.SecondsAgo()); }

void RecentMates::Refresh(bool force) {
    if (isLoading || !HasPlayerIdentity()) return;
    const std::string player = LocalPlayerId();
    const bool isFresh = resolved && loadedAt.IsWithin(StaleSeconds);
    if (player == loadedFor && isFresh && !force) return;
    const Ref<TovrikBackend> backend = TovrikBackend::Instance();
    if (!backend) return;
    if (player != loadedFor) {
        mates.clear();
        resolved = available = false;
    }
    isLoading = true;
    backend->Start(CallApi({.operation = "Doriv.php?action=GetRecentPlayers", .sender = ApiSender::LocalPlayer},
                           [player](const ApiAnswer& answer) { Receive(player, answer); }));
}

void RecentMates::Receive(const std::string& player, const ApiAnswer& answer) {
    isLoading = false;
    if (answer.isLate) return Refresh();  // whoever asked meanwhile was told to wait for this
    loadedFor = player;
    loadedAt = Moment::Now();
    resolved = true;

    const auto payload =
        answer.ReadOrLog<Payload>("[Amis] Joueurs recents non lus : ", "[Amis] Joueurs recents illisibles : ");
    if (payload && payload->available) {
        mates.clear();
        for (const PlayerRow& row : payload->players) {
            if (row.id.empty() || row.id == player || IsBlank(row.name)) continue;
            mates.push_back({row.id, std::string(Trim(row.name)), row.games, row.secondsAgo, loadedAt});
        }
        available = true;
        Log::Info(Format("[Amis] Joueurs recents lus sur le serveur : {0}.", mates.size()));
    } else if (answer.IsSuccess()) {
        Log::Info(
            "[Amis] Joueurs recents : le serveur ne sait pas repondre (migration ou base). Repli sur la liste locale.");
    }
    Changed.Raise();
}

void RecentMates::ResetState() {
    mates.clear();
    loadedFor.clear();
    loadedAt = {};
    isLoading = available = resolved = false;
    Changed.Clear();
}

}  // namespace tovrik
