// Accounts, names and profiles.
#include <algorithm>

#include "services/backend/Operations.h"
#include "services/backend/Players.h"
#include "services/backend/Texts.h"

namespace tovrik::standin {

namespace {

Record Refusal(std::string_view error) { return {{"success", false}, {"error", error}}; }

// The new name and no problem, or the reason why not. Runs of spaces count as one, as the game cleans names too.
struct Renaming {
    std::string handle;
    std::string problem;
};

Renaming Rename(Call& call) {
    std::string handle = call.Text("handle");
    handle.erase(std::unique(handle.begin(), handle.end(), [](char a, char b) { return a == ' ' && b == ' '; }),
                 handle.end());
    Renaming renaming{.handle = handle, .problem = HandleProblem(call.store, handle, call.player)};
    if (renaming.problem.empty())
        call.Data().Write("UPDATE players SET handle = ?, handle_key = ?, has_chosen_name = 1 WHERE id = ?", handle,
                          NameKey(handle), call.player);
    return renaming;
}

Record Welcome(Call& call, const BackendAccount& account, bool isRecovered, bool needsHandle) {
    TakeUpBan(call.store, PlayerOf(call.store, account.id));
    const Row player = call.Data().One(
        "SELECT players.handle FROM players JOIN accounts ON accounts.player = players.id WHERE accounts.id = ?",
        account.id);
    return {{"success", true},        {"accountId", account.id},    {"handle", player.Text(0)},
            {"token", account.token}, {"needsHandle", needsHandle}, {"recovered", isRecovered}};
}

struct DiscordUser {
    std::string id;
    std::string name;
};

// Whom a sign-in code of the stand-in's Discord page was given to. A code works once.
std::optional<DiscordUser> TakeDiscordCode(Call& call) {
    const std::string hash = HashSecret(call.Text("discordCode"));
    const auto user = call.Data().First(
        "SELECT discord_id, discord_name FROM discord_codes WHERE hash = ? AND expires_at > ?", hash, call.Now());
    if (!user) return std::nullopt;
    call.Data().Write("DELETE FROM discord_codes WHERE hash = ?", hash);
    return DiscordUser{.id = user->Text(0), .name = user->Text(1)};
}

std::optional<BackendAccount> AccountOf(Call& call, const DiscordUser& user) {
    const auto account = call.Data().First(
        "SELECT accounts.id FROM accounts JOIN players ON players.id = accounts.player "
        "WHERE players.discord_id = ? AND players.is_resident = 0 ORDER BY accounts.rowid LIMIT 1",
        user.id);
    if (!account) return std::nullopt;
    return BackendAccount{.id = account->Text(0), .token = IssueToken(call.store, account->Text(0))};
}

std::string FreeHandle(Call& call) {
    std::string handle = "Player " + RandomCode(6);
    while (!HandleProblem(call.store, handle).empty()) handle = "Player " + RandomCode(6);
    return handle;
}

Record ClaimByDiscord(Call& call) {
    const std::optional<DiscordUser> user = TakeDiscordCode(call);
    if (!user) return Refusal("discord_failed");
    if (const auto known = AccountOf(call, *user)) return Welcome(call, *known, true, false);

    const std::string wanted = call.Text("handle");
    if (!wanted.empty()) {
        if (const std::string problem = HandleProblem(call.store, wanted); !problem.empty()) return Refusal(problem);
    }
    const BackendAccount account =
        CreatePlayer(call.store, wanted.empty() ? FreeHandle(call) : wanted, call.Text("platform", 20));
    call.Data().Write("UPDATE players SET discord_id = ?, discord_name = ? WHERE id = ?", user->id, user->name,
                      account.id);
    return Welcome(call, account, false, wanted.empty());
}

void Bind(Call& call, std::string_view account, std::string_view deviceKey) {
    call.Data().Write("UPDATE accounts SET device_hash = ?, bound_at = ? WHERE id = ?", HashSecret(deviceKey),
                      call.Now(), account);
}

}  // namespace

Answer CheckHandle(Call& call) {
    const std::string problem = HandleProblem(call.store, call.Text("handle"));
    return Record{{"success", true}, {"available", problem.empty()}, {"error", problem}};
}

Answer SetHandle(Call& call) {
    const Renaming renaming = Rename(call);
    if (!renaming.problem.empty()) return Refusal(renaming.problem);
    return Record{{"success", true}, {"handle", renaming.handle}};
}

Answer SetName(Call& call) {
    const Renaming renaming = Rename(call);
    if (!renaming.problem.empty()) return Record{{"success", false}, {"reason", renaming.problem}};
    return Record{{"success", true}, {"handle", renaming.handle}};
}

Answer ClaimAccount(Call& call) {
    if (!call.Text("discordCode").empty()) return ClaimByDiscord(call);

    const std::string deviceKey = call.Text("deviceKey");
    if (!deviceKey.empty()) {
        const auto known = call.Data().First(
            "SELECT id FROM accounts WHERE device_hash = ? ORDER BY bound_at DESC, rowid DESC LIMIT 1",
            HashSecret(deviceKey));
        if (known) {
            const std::string id = known->Text(0);
            return Welcome(call, {.id = id, .token = IssueToken(call.store, id)}, true, false);
        }
    }
    const std::string handle = call.Text("handle");
    if (const std::string problem = HandleProblem(call.store, handle); !problem.empty()) return Refusal(problem);
    const BackendAccount account = CreatePlayer(call.store, handle, call.Text("platform", 20));
    if (!deviceKey.empty()) Bind(call, account.id, deviceKey);
    return Welcome(call, account, false, false);
}

Answer LoginDiscord(Call& call) {
    const std::optional<DiscordUser> user = TakeDiscordCode(call);
    if (!user) return Refusal("discord_failed");
    const auto account = AccountOf(call, *user);
    if (!account) return Refusal("not_found");
    return Welcome(call, *account, true, false);
}

Answer BindDevice(Call& call) {
    const std::string deviceKey = call.Text("deviceKey");
    if (deviceKey.empty()) return Record{{"success", true}, {"bound", false}, {"message", "No device key"}};
    Bind(call, call.account, deviceKey);
    TakeUpBan(call.store, call.player);
    return Record{{"success", true}, {"bound", true}};
}

// Linked devices are ways into the same player: they are let go with it.
Answer DeleteAccount(Call& call) {
    LeaveBan(call.store, call.player);
    LetGo(call.store, call.player);
    return Record{{"success", true}};
}

Answer GetProfile(Call& call) {
    const Row profile = call.Data().One(
        "SELECT xp, skin, aura, reveal, max(0, banned_until - ?) FROM players WHERE id = ?", call.Now(), call.player);
    return Record{{"success", true},
                  {"xp", profile.Int(0)},
                  {"skin", profile.Text(1)},
                  {"aura", profile.Text(2)},
                  {"reveal", profile.Text(3)},
                  // The game asks elsewhere; the relay lets nobody in who is banned.
                  {"ban_seconds", profile.Long(4)}};
}

// Of two devices, the one that is behind must not take the other's progress away: XP only rises, and a look that a
// device doesn't know yet stays.
Answer SetProfile(Call& call) {
    call.Data().Write(
        "UPDATE players SET xp = max(xp, ?), skin = coalesce(nullif(?, ''), skin), "
        "aura = coalesce(nullif(?, ''), aura), reveal = coalesce(nullif(?, ''), reveal) WHERE id = ?",
        std::max(0, call.Number("xp")), call.Text("skin"), call.Text("aura"), call.Text("reveal"), call.player);
    return GetProfile(call);
}

}  // namespace tovrik::standin
