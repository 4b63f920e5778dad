#include "services/backend/Operation.h"

#include <charconv>

#include "services/backend/Operations.h"
#include "services/backend/Players.h"
#include "services/backend/Texts.h"

namespace tovrik::standin {

std::string Call::Text(std::string_view field, std::size_t maxLength) const {
    const auto found = request.fields.find(field);
    return found == request.fields.end() ? std::string() : CleanText(found->second, maxLength);
}

int Call::Number(std::string_view field) const {
    const std::string text = Text(field);
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : 0;
}

const BackendFile* Call::File(std::string_view field) const {
    const auto found = request.files.find(field);
    return found == request.files.end() ? nullptr : &found->second;
}

const std::vector<Operation>& Operations() {
    using enum Credential;
    static const std::vector<Operation> table = {
        {"Doriv.php?action=GetGeneral", "GET", None, GetGeneral},
        {"Doriv.php?action=VerifyAdminStatus", "POST", Token, VerifyAdminStatus},
        {"Doriv.php?action=CheckBan", "POST", TokenIfSent, CheckBan},
        {"Doriv.php?action=ReportPlayer", "POST", Token, ReportPlayer},
        {"Doriv.php?action=BanPlayer", "POST", Admin, BanPlayer},
        {"Doriv.php?action=PinTheme", "POST", Admin, PinTheme},
        {"Doriv.php?action=HideTheme", "POST", Admin, HideTheme},
        {"Doriv.php?action=PinThemeCategory", "POST", Admin, PinThemeCategory},
        {"Doriv.php?action=RateTheme", "POST", Token, RateTheme},
        {"Doriv.php?action=GetThemeStats", "GET", None, GetThemeStats},
        {"Doriv.php?action=GetVerifiedCreators", "GET", None, GetVerifiedCreators},
        {"Doriv.php?action=GetDailyThemes", "GET", None, GetDailyThemes},
        {"Doriv.php?action=GetThemeCategories", "GET", None, GetThemeCategories},
        {"Doriv.php?action=GetRoomInfos", "GET", None, GetRoomInfos},
        {"Doriv.php?action=SetRoomInfo", "POST", Token, SetRoomInfo},
        {"Doriv.php?action=DiscordLinkSteam", "POST", SnakeToken, DiscordLinkSteam},
        {"Doriv.php?action=InviteFriend", "POST", Token, InviteFriend},
        {"Doriv.php?action=CancelInvite", "POST", Token, CancelInvite},
        {"Doriv.php?action=GetRecentPlayers", "POST", Token, GetRecentPlayers},
        {"Doriv.php?exist", "POST", None, IsDiscordMember},

        {"DorivDiscord.php?PlayerConnected=1", "POST", Token, PlayerConnected},
        {"DorivDiscord.php?MultiRoomCreated=1", "POST", Token, Acknowledge},
        {"DorivDiscord.php?WinnerAnnounced=1", "POST", Token, Acknowledge},
        {"DorivDiscord.php?ThemePublished=1", "POST", Token, ThemePublished},
        {"DorivDiscord.php?LookingForMates=1", "POST", TokenIfNamed, Acknowledge},

        {"DorivInvite.php?action=GetInviteCode", "POST", Token, GetInviteCode},
        {"DorivInvite.php?action=ShareInviteCode", "POST", Token, ShareInviteCode},
        {"DorivInvite.php?action=RedeemInviteCode", "POST", Token, RedeemInviteCode},

        {"DorivSeason.php?action=GetLeaderboard", "POST", None, GetLeaderboard},
        {"DorivSeason.php?action=GetSeason", "POST", Token, GetSeason},
        {"DorivSeason.php?action=ReportMatch", "POST", Token, ReportMatch},
        {"DorivSeason.php?action=ClaimReward", "POST", Token, ClaimReward},
        {"DorivSeason.php?action=ClaimAll", "POST", Token, ClaimAll},
        {"DorivSeason.php?action=GetCard", "POST", None, GetCard},
        {"DorivSeason.php?action=ShareCard", "POST", Token, ShareCard},
        {"DorivSeason.php?action=GetWins", "POST", None, GetWins},

        {"DorivAccount.php?action=CheckHandle", "POST", None, CheckHandle},
        {"DorivAccount.php?action=SetHandle", "POST", OwnToken, SetHandle},
        {"DorivAccount.php?action=ClaimAccount", "POST", None, ClaimAccount},
        {"DorivAccount.php?action=LoginDiscord", "POST", None, LoginDiscord},
        {"DorivAccount.php?action=BindDevice", "POST", OwnToken, BindDevice},
        {"DorivAccount.php?action=DeleteAccount", "POST", OwnToken, DeleteAccount},

        {"DorivLink.php?action=CreateLinkCode", "POST", Token, CreateLinkCode},
        {"DorivLink.php?action=RequestLink", "POST", Token, RequestLink},
        {"DorivLink.php?action=PollLink", "POST", Token, PollLink},
        {"DorivLink.php?action=AnswerLink", "POST", Token, AnswerLink},
        {"DorivLink.php?action=GetDevices", "POST", Token, GetDevices},
        {"DorivLink.php?action=SetName", "POST", Token, SetName},

        {"DorivProfile.php?action=GetProfile", "POST", Token, GetProfile},
        {"DorivProfile.php?action=SetProfile", "POST", Token, SetProfile},

        {"DorivDiscordOAuth.php?action=Start", "POST", Token, StartDiscord},
        {"DorivDiscordOAuth.php?action=Status", "POST", Token, DiscordStatus},

        {"DorivTransac.php?action=GetWallet", "POST", Token, GetWallet},
        {"DorivTransac.php?action=GetCatalog", "POST", TokenIfNamed, GetShop},
        {"DorivTransac.php?action=SpendRokiBucks", "POST", Token, SpendRokiBucks},
        {"DorivTransac.php?action=StakePrize", "POST", Token, StakePrize},
        {"DorivTransac.php?action=LaunchPrize", "POST", Token, LaunchPrize},
        {"DorivTransac.php?action=ReleasePrize", "POST", Token, ReleasePrize},
        {"DorivTransac.php?action=AwardPrize", "POST", Token, AwardPrize},
        {"DorivTransac.php?action=GetPrizeWins", "POST", Token, GetPrizeWins},
        {"DorivTransac.php?action=GetRoomPrizes", "POST", None, GetRoomPrizes},
        {"DorivTransac.php?action=ClaimSpotlightReward", "POST", Token, ClaimSpotlightReward},

        {"DorivThemes.php?action=GetCatalog", "GET", None, GetThemeCatalog},
        {"DorivThemes.php?action=MobileWanted", "POST", Token, IsPackWanted},
        {"DorivThemes.php?action=UploadPack", "POST", Token, UploadPack},

        {"DorivVoicy.php?action=Browse", "GET", None, BrowseVoicy},
        {"DorivVoicy.php?action=Cards", "GET", None, VoicyCards},
        {"DorivVoicy.php?action=Pack", "GET", None, VoicyPack},
        {"DorivVoicy.php?action=View", "POST", None, NoteVoicyView},
        {"DorivVoicy.php?action=Share", "POST", None, Acknowledge},
        {"DorivVoicy.php?action=Installed", "POST", None, Acknowledge},
    };
    return table;
}

namespace {

enum class Proof : std::uint8_t { Good, Missing, Wrong };

// The clients give an account up when it "is not found": that must be true, and not just a token that no longer fits.
Answer RefuseToken(Call& call) {
    const bool isGone =
        !call.account.empty() && !call.Data().First("SELECT 1 FROM accounts WHERE id = ?", call.account);
    if (!isGone) return Forbidden("account_token");
    return {{{"success", false}, {"reason", "account_token"}, {"message", "No such account"}, {"error", "not_found"}},
            403};
}

Proof CheckToken(Call& call, std::string_view idField, std::string_view tokenField) {
    call.account = call.Text(idField);
    const std::string token = call.Text(tokenField);
    if (call.account.empty() || token.empty()) return Proof::Missing;
    const auto owner = call.Data().First(
        "SELECT accounts.player FROM tokens JOIN accounts ON accounts.id = tokens.account "
        "WHERE tokens.hash = ? AND accounts.id = ?",
        HashSecret(token), call.account);
    if (!owner) return Proof::Wrong;
    call.player = owner->Text(0);
    call.Data().Write("UPDATE players SET seen_at = ? WHERE id = ?", call.Now(), call.player);
    return Proof::Good;
}

// The refusal of a call whose credential isn't good enough; none when it is.
std::optional<Answer> Refuse(Credential credential, Call& call) {
    switch (credential) {
        case Credential::None: return std::nullopt;
        case Credential::TokenIfSent:
            if (call.Text("accountToken").empty()) return std::nullopt;
            if (CheckToken(call, "steamId", "accountToken") != Proof::Good) return RefuseToken(call);
            return std::nullopt;
        case Credential::TokenIfNamed:
            if (call.Text("steamId").empty()) return std::nullopt;
            [[fallthrough]];
        case Credential::Token:
            // Session tickets are for a desktop platform that can vouch for them; there is none here.
            if (!call.Text("ticket").empty()) return Forbidden("ticket");
            if (CheckToken(call, "steamId", "accountToken") != Proof::Good) return RefuseToken(call);
            return std::nullopt;
        case Credential::SnakeToken:
            if (CheckToken(call, "steam_id", "accountToken") != Proof::Good) return RefuseToken(call);
            return std::nullopt;
        case Credential::OwnToken:
            if (CheckToken(call, "accountId", "token") == Proof::Good) return std::nullopt;
            // The game erases its save when an account to delete "is not found".
            if (!call.Data().First("SELECT 1 FROM accounts WHERE id = ?", call.account))
                return Answer({{"success", false}, {"error", "not_found"}, {"message", "No such account"}});
            return Forbidden("account_token");
        case Credential::Admin: {
            if (CheckToken(call, "steamId", "accountToken") != Proof::Good) return RefuseToken(call);
            const Row level = call.Data().One("SELECT admin_level FROM players WHERE id = ?", call.player);
            if (level.Int(0) < 1) return Forbidden("not_allowed");
            return std::nullopt;
        }
    }
    return Forbidden("not_allowed");
}

}  // namespace

Answer Run(const Operation& operation, Store& store, const BackendRequest& request,
           const std::function<void()>& pause) {
    std::optional<Transaction> transaction(std::in_place, store.database);
    const auto letOthersIn = [&] {
        transaction->Commit();
        pause();
        transaction.emplace(store.database);
    };
    Call call{.store = store, .request = request, .account = {}, .player = {}, .letOthersIn = letOthersIn};
    if (std::optional<Answer> refusal = Refuse(operation.credential, call)) return *std::move(refusal);
    Answer answer = operation.run(call);
    DeleteSomeLeftBehind(store);
    transaction->Commit();
    return answer;
}

}  // namespace tovrik::standin
