// Several devices of one player: one shows a code, the other presents it, the first accepts.
#include "services/backend/Operations.h"
#include "services/backend/Players.h"
#include "services/backend/Texts.h"

namespace tovrik::standin {

namespace {

constexpr int CodeSeconds = 600;
constexpr int MostDevices = 5;

Record Refusal(std::string_view reason) { return {{"success", false}, {"reason", reason}}; }

int DevicesOf(Call& call, std::string_view player) {
    return call.Data().One("SELECT count(*) FROM accounts WHERE player = ?", player).Int(0);
}

bool IsBanned(Call& call, std::string_view player) {
    return call.Data().First("SELECT 1 FROM players WHERE id = ? AND banned_until > ?", player, call.Now()).has_value();
}

}  // namespace

Answer CreateLinkCode(Call& call) {
    if (IsBanned(call, call.player)) return Refusal("banned");
    if (DevicesOf(call, call.player) >= MostDevices) return Refusal("too_many");
    call.Data().Write("DELETE FROM link_codes WHERE player = ? OR expires_at <= ?", call.player, call.Now());
    const std::string code = RandomCode(6);
    if (call.Data().Write("INSERT OR IGNORE INTO link_codes (player, code, expires_at) VALUES (?, ?, ?)", call.player,
                          code, call.Now() + CodeSeconds) == 0)
        return Refusal("collision");
    return Record{{"success", true}, {"code", code}, {"ttl", CodeSeconds}};
}

Answer RequestLink(Call& call) {
    const std::string code = call.Text("code");
    // Whoever presents a code first holds it until it is answered: nobody slips in between the look and the yes.
    const auto opened = call.Data().First(
        "SELECT player FROM link_codes WHERE code = ? AND expires_at > ? AND asking_account IN ('', ?)", code,
        call.Now(), call.account);
    if (!opened) return Refusal("bad_code");
    const std::string other = opened->Text(0);
    if (other == call.player) return Refusal("same_account");
    if (IsBanned(call, call.player) || IsBanned(call, other)) return Refusal("banned");
    if (DevicesOf(call, call.player) > 1) return Refusal("already_linked");
    if (DevicesOf(call, other) >= MostDevices) return Refusal("too_many");

    std::string info = call.Text("platform", 20);
    if (const std::string country = call.Text("country", 2); !country.empty()) info += " · " + country;
    call.Data().Write("UPDATE link_codes SET asking_account = ?, asking_name = ?, asking_info = ? WHERE code = ?",
                      call.account, call.Text("playerName", 40), info, code);
    return Record{{"success", true}};
}

Answer PollLink(Call& call) {
    const auto asking = call.Data().First(
        "SELECT asking_name, asking_info FROM link_codes WHERE player = ? AND expires_at > ? AND asking_account <> ''",
        call.player, call.Now());
    if (!asking) return Record{{"success", true}, {"pending", false}};
    return Record{{"success", true}, {"pending", true}, {"who", asking->Text(0)}, {"info", asking->Text(1)}};
}

Answer AnswerLink(Call& call) {
    const auto asking = call.Data().First(
        "SELECT asking_account FROM link_codes WHERE player = ? AND expires_at > ? AND asking_account <> ''",
        call.player, call.Now());
    if (!asking) return Refusal("no_request");
    call.Data().Write("DELETE FROM link_codes WHERE player = ?", call.player);
    if (!call.Flag("accept")) return Record{{"success", true}, {"linked", false}};

    // The other device may have been linked elsewhere, or its account deleted or banned, since it asked.
    const std::string other = PlayerOf(call.store, asking->Text(0));
    if (other.empty()) return Refusal("no_request");
    if (other == call.player) return Refusal("same_account");
    if (IsBanned(call, call.player) || IsBanned(call, other)) return Refusal("banned");
    if (DevicesOf(call, other) > 1) return Refusal("already_linked");
    return Record{{"success", true}, {"linked", true}, {"moved", MergePlayers(call.store, other, call.player)}};
}

Answer GetDevices(Call& call) {
    Record devices = Record::array();
    for (const Row& device :
         call.Data().Read("SELECT id, platform FROM accounts WHERE player = ? ORDER BY rowid", call.player))
        devices.push_back({{"provider", "mobile"}, {"id", device.Text(0)}, {"label", device.Text(1)}});
    const Row player = call.Data().One("SELECT handle FROM players WHERE id = ?", call.player);
    return Record{{"success", true}, {"handle", player.Text(0)}, {"devices", devices}};
}

}  // namespace tovrik::standin
