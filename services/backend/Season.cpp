#include "services/backend/Season.h"

#include <algorithm>
#include <chrono>

#include "services/backend/Money.h"
#include "services/backend/Operations.h"
#include "services/backend/Players.h"
#include "services/backend/Texts.h"

namespace tovrik::standin {

Season SeasonAt(const Content& content, std::int64_t now) {
    using namespace std::chrono;
    constexpr int FirstYear = 2026;
    const year_month_day today(floor<days>(sys_seconds(seconds(now))));
    const int quarter = static_cast<int>((static_cast<unsigned>(today.month()) - 1) / 3);
    const year_month_day last(
        sys_days(today.year() / month(static_cast<unsigned>(quarter * 3 + 3)) / std::chrono::last));

    return {.id = std::max(0, static_cast<int>(today.year()) - FirstYear) * 4 + quarter + 1,
            .name = content.season.at("names").at(static_cast<std::size_t>(quarter)).get<std::string>(),
            .endsAt = WriteDay(last)};
}

std::string PassItemId(const Season& season) { return "season_" + std::to_string(season.id); }

namespace {

struct Progress {
    int xp = 0;
    int level = 1;
    bool hasPass = false;
};

// Each tier costs one step more than the one before.
int LevelFor(const Record& season, int xp) {
    const int maxTier = season.at("maxTier");
    int cost = season.at("xpPerTier");
    int level = 1;
    for (; level < maxTier && xp >= cost; ++level) {
        xp -= cost;
        cost += season.at("xpStep").get<int>();
    }
    return level;
}

Progress ProgressOf(Call& call, const Season& season) {
    const auto row =
        call.Data().First("SELECT xp FROM season_progress WHERE player = ? AND season = ?", call.player, season.id);
    const int xp = row ? row->Int(0) : 0;
    return {.xp = xp,
            .level = LevelFor(call.store.content.season, xp),
            .hasPass = Owns(call.store, call.player, PassItemType, PassItemId(season))};
}

bool IsClaimed(Call& call, const Season& season, int tier, bool isPremium) {
    return call.Data()
        .First("SELECT 1 FROM season_claims WHERE player = ? AND season = ? AND tier = ? AND is_premium = ?",
               call.player, season.id, tier, isPremium)
        .has_value();
}

// Marks the reward as claimed and hands it out; gives the RokiBucks in it. Only for one that isn't claimed.
int HandOut(Call& call, const Season& season, const Record& reward) {
    const int tier = reward.at("tier");
    const bool isPremium = reward.at("premium");
    call.Data().Write("INSERT INTO season_claims (player, season, tier, is_premium) VALUES (?, ?, ?, ?)", call.player,
                      season.id, tier, isPremium);
    if (reward.contains("itemId")) {
        Grant(call.store, call.player, reward.at("itemType").get<std::string>(),
              reward.at("itemId").get<std::string>());
        return 0;
    }
    const int amount = reward.at("rokiBucks");
    const std::string reference =
        std::to_string(season.id) + ":" + std::to_string(tier) + (isPremium ? ":premium" : ":free");
    Book(call.store, call.player, {.reason = "season", .reference = reference, .amount = amount});
    return amount;
}

// "id:score;id:score": the others at the table become companions. Bots and players of other backends have no account.
void NoteCompanions(Call& call) {
    constexpr std::size_t MostPlayers = 50;
    std::vector<std::string> entries = Split(call.Text("table", 5000), ';');
    entries.resize(std::min(entries.size(), MostPlayers));
    for (const std::string& entry : entries) {
        const std::string other = PlayerOf(call.store, entry.substr(0, entry.find(':')));
        if (other.empty() || other == call.player) continue;
        call.Data().Write(
            "INSERT INTO companions (player, other, played_at, games) VALUES (?, ?, ?, 1) "
            "ON CONFLICT (player, other) DO UPDATE SET played_at = excluded.played_at, games = games + 1",
            call.player, other, call.Now());
    }
}

int MatchXp(int placement, int playerCount, int rounds) {
    const int podium = playerCount < 2 ? 0 : placement == 1 ? 60 : placement == 2 ? 35 : placement == 3 ? 20 : 0;
    return 40 + 10 * std::clamp(rounds, 0, 15) + podium;
}

}  // namespace

Answer GetSeason(Call& call) {
    const Record& content = call.store.content.season;
    const Season season = SeasonAt(call.store.content, call.Now());
    const Progress progress = ProgressOf(call, season);
    Record rewards = Record::array();
    for (const Record& reward : content.at("rewards")) {
        const int tier = reward.at("tier");
        const bool isPremium = reward.at("premium");
        const bool isItem = reward.contains("itemId");
        rewards.push_back({{"tier", tier},
                           {"premium", isPremium},
                           {"label", isItem ? reward.at("label").get<std::string>()
                                            : std::to_string(reward.at("rokiBucks").get<int>()) + " RokiBucks"},
                           {"iconKey", isItem ? reward.at("itemId").get<std::string>() : "rokibucks"},
                           {"claimed", IsClaimed(call, season, tier, isPremium)}});
    }
    return Record{{"success", true},
                  {"available", true},
                  {"seasonId", season.id},
                  {"name", season.name},
                  {"endsAt", season.endsAt},
                  {"maxTier", content.at("maxTier")},
                  {"xpPerTier", content.at("xpPerTier")},
                  {"xpStep", content.at("xpStep")},
                  {"productId", content.at("productId")},
                  {"xp", progress.xp},
                  {"level", progress.level},
                  {"premium", progress.hasPass},
                  {"rewards", rewards}};
}

Answer ReportMatch(Call& call) {
    const std::string room = call.Text("roomCode");
    const int placement = call.Number("placement");
    const int playerCount = call.Number("playerCount");
    if (room.empty() || placement < 1 || placement > playerCount)
        return Record{{"success", false}, {"message", "Incomplete match"}};

    const Season season = SeasonAt(call.store.content, call.Now());
    if (call.Data().Write("INSERT OR IGNORE INTO matches (player, room) VALUES (?, ?)", call.player, room) == 0) {
        const Progress progress = ProgressOf(call, season);
        return Record{
            {"success", true}, {"replay", true}, {"gained", 0}, {"xp", progress.xp}, {"level", progress.level}};
    }

    const int gained = MatchXp(placement, playerCount, call.Number("rounds"));
    call.Data().Write(
        "INSERT INTO season_progress (player, season, xp) VALUES (?, ?, ?) "
        "ON CONFLICT (player, season) DO UPDATE SET xp = xp + excluded.xp",
        call.player, season.id, gained);
    const bool isVersus = call.Text("mode") == "versus";
    if (playerCount > 1 && (isVersus ? call.Flag("won") : placement == 1))
        call.Data().Write(
            "INSERT INTO wins (player, mode, amount) VALUES (?, ?, 1) "
            "ON CONFLICT (player, mode) DO UPDATE SET amount = amount + 1",
            call.player, isVersus ? "versus" : "classic");
    NoteCompanions(call);

    const Progress progress = ProgressOf(call, season);
    return Record{
        {"success", true}, {"replay", false}, {"gained", gained}, {"xp", progress.xp}, {"level", progress.level}};
}

Answer ClaimReward(Call& call) {
    const Season season = SeasonAt(call.store.content, call.Now());
    const int tier = call.Number("tier");
    const bool isPremium = call.Flag("premium");
    const Record& rewards = call.store.content.season.at("rewards");
    const auto reward = std::ranges::find_if(rewards, [&](const Record& candidate) {
        return candidate.at("tier") == tier && candidate.at("premium") == isPremium;
    });

    const auto answer = [&](Record fields) {
        fields["tier"] = tier;
        fields["balance"] = BalanceOf(call.store, call.player);
        return fields;
    };
    if (reward == rewards.end()) return answer({{"success", false}, {"message", "No such reward"}});
    if (IsClaimed(call, season, tier, isPremium)) return answer({{"success", true}, {"replay", true}});

    const Progress progress = ProgressOf(call, season);
    if (progress.level < tier) return answer({{"success", false}, {"locked", true}, {"message", "Tier not reached"}});
    if (isPremium && !progress.hasPass)
        return answer({{"success", false}, {"needsPass", true}, {"message", "Premium track not owned"}});
    HandOut(call, season, *reward);
    return answer({{"success", true}, {"replay", false}});
}

Answer ClaimAll(Call& call) {
    const Season season = SeasonAt(call.store.content, call.Now());
    const Progress progress = ProgressOf(call, season);
    int claimed = 0;
    int rokiBucks = 0;
    for (const Record& reward : call.store.content.season.at("rewards")) {
        const int tier = reward.at("tier");
        const bool isPremium = reward.at("premium");
        if (tier > progress.level || (isPremium && !progress.hasPass) || IsClaimed(call, season, tier, isPremium))
            continue;
        rokiBucks += HandOut(call, season, reward);
        ++claimed;
    }
    return Record{{"success", true},
                  {"claimed", claimed},
                  {"rokibucks", rokiBucks},
                  {"balance", BalanceOf(call.store, call.player)}};
}

}  // namespace tovrik::standin
