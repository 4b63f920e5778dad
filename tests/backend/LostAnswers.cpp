// What becomes of a call when the backend has acted and its answer never comes: does the player see what is true, and
// is anything paid, counted or handed out twice when they try again, or start the game again?
#include <regex>

#include "audio/WavCodec.h"
#include "backend/CommunityAnswers.h"
#include "backend/PlayerCard.h"
#include "backend/PlayerProgress.h"
#include "backend/ReferralReward.h"
#include "backend/TovrikLink.h"
#include "backend/TovrikProfile.h"
#include "core/session/LocalPlayer.h"
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "services/backend/Operations.h"
#include "tests/FakeNetwork.h"
#include "tests/Root.h"
#include "tests/backend/EconomyFixture.h"
#include "themes/MobilePackSync.h"
#include "themes/ThemeCategories.h"
#include "themes/ThemeCuration.h"
#include "themes/ThemeStats.h"
#include "themes/VoicyLibrary.h"

namespace tovrik {
namespace {

struct LostAnswers : EconomyFixture {
    using EconomyFixture::Frame, EconomyFixture::server, EconomyFixture::Settle;
    FakeNetwork::Installed network;
    BackendAccount player;
    std::string pack, stranger;  // nobody else has to do with them
    std::string told;            // to the player, at last

    // A newcomer in the menu, with whom everything is as with the one before.
    void Begin() {
        PlayerProgress::Forget();
        ReferralReward::Forget();
        Settings::Delete(TovrikTransac::PrizeKey);
        GameSession::ClearPlatformIdentity();
        player = SignInAnew({.adminLevel = 1});
        PrizeAccess::Apply(true);
        network->sessionName = network->roomCode = player.id;
        pack = ToText(9'000 + ++newcomers);
        stranger = server.AddAccount({.handle = "Stranger" + pack}).id;
        told.clear();
        ReadAll();
    }
    void ReadAll() {
        Transac().RefreshWallet();
        Season().Refresh({}, true);
        ThemeStats::Refresh(true);
        ThemeCategories::Refresh(true);
        TovrikProfile::PullAfterLink();
        Settle();
    }
    // The program ends while the answer is on its way, and is started again.
    void StartAgain() {
        for (Component* service : std::initializer_list<Component*>{
                 TovrikBackend::Instance().Get(), TovrikTransac::Instance().Get(), TovrikSeason::Instance().Get(),
                 TovrikLink::Instance().Get(), TovrikProfile::Instance().Get()})
            service->node->Destroy();
        Settle();
        Restart();
        Launch::ResetHolders();
        Deployment::SetForTests({.backendBaseUrl = server.Url()});
        NetworkServices::Set(network.service.get());
        MetaFeatures::Apply(true);
        GameSession::ApplyPlatformIdentity(player.id, MobileAccount::Handle(), "");
        TovrikBackend::Install();
        ReadAll();
        Transac().ReleasePrize();
        Settle();
    }

    std::string Ask(const std::string& operation, FormFields form = {}) {
        std::string body;
        TovrikBackend::Instance()->Start(
            CallApi({.operation = operation, .sender = ApiSender::LocalPlayer, .form = std::move(form)},
                    [&](const ApiAnswer& answer) { body = answer.body; }));
        Settle();
        return body;
    }
    // What the backend has given to the player and taken.
    std::string Books() {
        const auto value = [this](const std::string& operation, const char* name) {
            return std::string(" ") + name + " " + TovrikBackend::ReadRawField(Ask(operation), {name});
        };
        const std::string wins = Ask("DorivSeason.php?action=GetWins", {{"ids", player.id}, {"mode", "classic"}});
        return Ask("DorivTransac.php?action=GetWallet") + value("DorivSeason.php?action=GetSeason", "xp") +
               value("DorivProfile.php?action=GetProfile", "xp") +
               value("DorivInvite.php?action=GetInviteCode", "redeemedCode") + wins.substr(wins.rfind("\"wins\""));
    }

private:
    int newcomers = 0;
};

struct Deed {
    std::string operation;
    void (*prepare)(LostAnswers&) = [](LostAnswers&) {};  // what must have happened before
    void (*act)(LostAnswers&);
    std::string (*seen)(LostAnswers&);  // by the player
    bool isKnownAtOnce = true, isKnownAtStart = true;
};

TovrikBackend& Backend() { return *TovrikBackend::Instance(); }
std::string Wallet(LostAnswers&) { return ToText(RokiBucks::Balance()); }
std::string Told(LostAnswers& t) { return t.told; }
void Stake(LostAnswers& t) {
    t.Transac().StakePrize(t.player.id, 100, RoomMode::Classic, [](auto) {});
}
void Play(LostAnswers& t) {
    Stake(t);
    t.Settle();
    t.Transac().LaunchPrize(t.player.id);
}
std::string Prize(LostAnswers& t) {
    const auto prize = TovrikTransac::CurrentPrize();
    return Wallet(t) + (prize ? Format(", {0} at stake", prize->amount) : "") + (prize && prize->live ? ", live" : "");
}
std::string Reward(LostAnswers& t) { return Wallet(t) + (SeasonPass::CanClaim(1, false) ? ", to claim" : ""); }

const Deed Deeds[] = {
    {.operation = "DorivTransac.php?action=SpendRokiBucks",
     .act = [](LostAnswers& t) { t.Transac().BuyWithRokiBucks("aura_stars", {}); },
     .seen = [](LostAnswers& t) { return Wallet(t) + (RokiBucks::Owns("Aura", "aura_stars") ? ", stars" : ""); }},
    // Whoever leaves before the answer never knows the stake. The backend gives it back after a while.
    {.operation = "DorivTransac.php?action=StakePrize", .act = Stake, .seen = Prize, .isKnownAtStart = false},
    {.operation = "DorivTransac.php?action=LaunchPrize",
     .prepare = Stake,
     .act = [](LostAnswers& t) { t.Transac().LaunchPrize(t.player.id); },
     .seen = Prize},
    {.operation = "DorivTransac.php?action=ReleasePrize",
     .prepare = Stake,
     .act = [](LostAnswers& t) { t.Transac().ReleasePrize(); },
     .seen = Wallet},
    {.operation = "DorivTransac.php?action=AwardPrize",
     .prepare = Play,
     .act = [](LostAnswers& t) { t.Transac().AwardPrize({t.player.id}); },
     .seen = Wallet},

    {.operation = "DorivSeason.php?action=ReportMatch",
     .act = [](LostAnswers& t) { t.Season().ReportMatch(1, 3, 250, 5, "", "classic"); },
     .seen = [](LostAnswers&) { return ToText(SeasonPass::Xp()); }},
    {.operation = "DorivSeason.php?action=ClaimReward",
     .act = [](LostAnswers& t) { t.Season().Claim(1, false, {}); },
     .seen = Reward},
    {.operation = "DorivSeason.php?action=ClaimAll",
     .act = [](LostAnswers& t) { t.Season().ClaimAll({}); },
     .seen = Reward},
    {.operation = "DorivProfile.php?action=SetProfile",
     .act =
         [](LostAnswers& t) {
             PlayerProgress::AdoptXp(900);
             t.Frame(TovrikProfile::SettleSeconds);
         },
     .seen = [](LostAnswers&) { return ToText(PlayerProgress::Xp()); }},

    {.operation = "DorivLink.php?action=SetName",
     .act = [](LostAnswers& t) { TovrikLink::Instance()->SetName("Zoe" + t.pack); },
     .seen = [](LostAnswers&) { return LocalPlayer::Name().substr(0, 3); }},
    {.operation = "DorivLink.php?action=CreateLinkCode",
     .act =
         [](LostAnswers& t) {
             TovrikLink::Instance()->OpenCode(
                 [&t](const std::string& code, auto&) { t.told = code.empty() ? "" : "a code"; });
         },
     .seen = Told,
     .isKnownAtOnce = false,
     .isKnownAtStart = false},

    {.operation = "DorivInvite.php?action=RedeemInviteCode",
     .act = [](LostAnswers&) { Backend().RedeemInviteCode("MILOU7", {}); },
     .seen = Wallet},
    {.operation = "DorivInvite.php?action=ShareInviteCode",
     .act =
         [](LostAnswers& t) {
             Backend().ShareInviteCode([&t](const std::string& code) { t.told = code.empty() ? "" : "a code"; });
         },
     .seen = Told,
     .isKnownAtOnce = false,
     .isKnownAtStart = false},
    {.operation = "Doriv.php?action=InviteFriend",
     .act = [](LostAnswers&) { Backend().InviteFriend("ben"); },
     .seen = [](LostAnswers&) { return ReferralReward::PendingFriend(); },
     .isKnownAtOnce = false},
    {.operation = "Doriv.php?action=CancelInvite",
     .prepare = [](LostAnswers&) { Backend().InviteFriend("ben"); },
     .act = [](LostAnswers&) { Backend().CancelInvite(); },
     .seen = [](LostAnswers&) { return ReferralReward::PendingFriend(); },
     .isKnownAtOnce = false},
    {.operation = "Doriv.php?action=SetRoomInfo",
     .act = [](LostAnswers& t) { Backend().PublishRoomInfo(t.player.id, true, "Hello"); },
     .seen =
         [](LostAnswers& t) {
             t.told.clear();
             Backend().FetchRoomInfos({t.player.id}, [&t](const std::optional<std::vector<RoomInfoEntry>>& rooms) {
                 for (const RoomInfoEntry& room : rooms.value()) t.told += room.description;
             });
             t.Settle();
             return t.told;
         }},

    // Another report counts as one: only the backend could tell the two apart.
    {.operation = "Doriv.php?action=ReportPlayer",
     .act =
         [](LostAnswers& t) {
             Backend().ReportPlayer(t.stranger, "Ben", "mic_spam", "",
                                    [&t](bool isSent) { t.told = isSent ? "sent" : ""; });
         },
     .seen = Told,
     .isKnownAtOnce = false,
     .isKnownAtStart = false},
    {.operation = "Doriv.php?action=BanPlayer",
     .act =
         [](LostAnswers& t) {
             Backend().BanPlayer(t.stranger, "Ben", 60, "", [&t](bool isBanned) { t.told = isBanned ? "banned" : ""; });
         },
     .seen = Told,
     .isKnownAtStart = false},

    {.operation = "Doriv.php?action=RateTheme",
     .act = [](LostAnswers& t) { Backend().RateTheme(t.pack, "", "", "", true); },
     .seen =
         [](LostAnswers& t) {
             ThemeStats::Refresh(true);
             t.Settle();
             return ToText(ThemeStats::For(t.pack).likes);
         }},
    {.operation = "Doriv.php?action=PinTheme",
     .act =
         [](LostAnswers& t) {
             if (!ThemeStats::IsPinned(t.pack)) ThemeCuration::TogglePin(t.pack);
         },
     .seen = [](LostAnswers& t) { return ToText(ThemeStats::IsPinned(t.pack)); }},
    {.operation = "Doriv.php?action=HideTheme",
     .act =
         [](LostAnswers& t) {
             if (!ThemeStats::IsHidden(t.pack)) ThemeCuration::ToggleHidden(t.pack);
         },
     .seen = [](LostAnswers& t) { return ToText(ThemeStats::IsHidden(t.pack)); }},
    {.operation = "Doriv.php?action=PinThemeCategory",
     .act =
         [](LostAnswers& t) {
             if (!ThemeCategories::IsPinnedIn(1, t.pack)) ThemeCuration::ToggleCategoryPin(1, t.pack);
         },
     .seen = [](LostAnswers& t) { return ToText(ThemeCategories::IsPinnedIn(1, t.pack)); }},
};

TEST_F(LostAnswers, LeaveThePlayerWithWhatIsTrueAndNothingTwice) {
    for (const Deed& deed : Deeds) {
        SCOPED_TRACE(deed.operation);
        const auto begin = [&] {
            Begin();
            deed.prepare(*this);
            Settle();
        };
        const auto lose = [&] {
            begin();
            server.Inject({.operation = deed.operation, .times = 1, .hangUp = true});
            deed.act(*this);
        };
        begin();
        const std::string before = deed.seen(*this);
        deed.act(*this);
        Settle();
        const std::string after = deed.seen(*this), books = Books();
        EXPECT_NE(before, after);

        lose();
        Settle();
        EXPECT_EQ(deed.seen(*this), deed.isKnownAtOnce ? after : before);
        deed.act(*this);
        Settle();
        EXPECT_EQ(deed.seen(*this), after) << "after another try";
        EXPECT_EQ(Books(), books) << "another try has counted, too";

        begin();
        server.Inject({.operation = deed.operation, .times = 1, .hangUp = true});
        server.Inject({.status = 503});  // nor can anything else be asked for a while
        deed.act(*this);
        Settle();
        server.ClearFaults();
        deed.act(*this);
        Settle();
        EXPECT_EQ(deed.seen(*this), after) << "after another try, when the connection was back";
        EXPECT_EQ(Books(), books);

        const int asked = server.Requests(deed.operation);
        lose();
        FramesUntil([&] { return server.Requests(deed.operation) > asked; });
        StartAgain();
        if (deed.isKnownAtStart) EXPECT_EQ(deed.seen(*this), after) << "after another start";
        EXPECT_EQ(Books(), books) << "another start has counted, too";
    }
}

// The day's selection pays the makers of its packs. In this one there is none but the player's.
TEST_F(LostAnswers, TakeNeitherAPackNorTheDaysBonusAway) {
    Begin();
    const Path made = folder / "Made";
    Files::Replace(made / "a.wav", WavCodec::Encode(AudioSamples::Make({0.5f, 0.5f}, 8000)));
    Files::Replace(made / "theme.json", R"({"id":"made","name":"Made","sounds":[{"id":"a","file":"a.wav"}]})");
    server.Inject({.operation = MobilePackSync::UploadOperation, .times = 1, .hangUp = true});
    MobilePackSync::Instance()->OfferPublishedPack(pack, made);
    Settle();
    std::vector<std::string> others;
    do {
        for (const std::string& other : others)
            Ask("Doriv.php?action=HideTheme", {{"workshopItemId", other}, {"hidden", "1"}});
        Backend().FetchDailyThemes([&](const std::optional<DailyThemePick>& today) { others = today.value().ids; });
        Settle();
        std::erase(others, pack);
    } while (!others.empty());

    const int before = RokiBucks::Balance();
    server.Inject({.operation = "DorivTransac.php?action=ClaimSpotlightReward", .times = 1, .hangUp = true});
    Transac().ClaimSpotlightReward({});
    Settle();
    const int after = RokiBucks::Balance();
    EXPECT_GT(after, before);
    Transac().ClaimSpotlightReward({});
    Settle();
    EXPECT_EQ(RokiBucks::Balance(), after);
}

// What others read or count, they get once.
TEST_F(LostAnswers, RepeatNoNotice) {
    Begin();
    VoicyFeature::Apply(true);
    const SoundReferenceRef clip = SoundReference::CreateLent("v7", "Moo", "Farm", "770000000001", {}, {});
    const std::pair<std::string, std::function<void()>> notices[] = {
        {"DorivDiscord.php?MultiRoomCreated=1", [] { Backend().NotifyRoomCreated("ROOM", true); }},
        {"DorivDiscord.php?WinnerAnnounced=1", [] { Backend().NotifyWinner(1, 3); }},
        {"DorivDiscord.php?ThemePublished=1", [] { Backend().NotifyThemePublished("Mine", "9999"); }},
        {"DorivSeason.php?action=ShareCard", [] { PlayerCard::Share({1, 2, 3}, {}); }},
        {"DorivVoicy.php?action=View", [&] { VoicyLibrary::ReportView(nullptr, clip); }}};
    for (const auto& [operation, send] : notices) {
        server.Inject({.operation = operation, .times = 1, .hangUp = true});
        send();
        Settle();
        EXPECT_EQ(server.Requests(operation), 1) << operation;
    }
}

// Each call that changes something is named in a test that loses answers: here, or among the others of its client.
TEST(LostAnswersList, LacksNobody) {
    std::string tried;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(RepositoryRoot() / "tests")) {
        const std::string source = entry.path().extension() == ".cpp" ? Files::ReadText(entry.path()).value_or("") : "";
        if (source.find(".hangUp = true") != std::string::npos) tried += source;
    }
    const std::regex harmless("=(Get|Check|Verify|Poll|Status|DiscordLinkSteam)");  // nothing comes of another one
    for (const standin::Operation& call : standin::Operations()) {
        const std::string name(call.name);
        if (call.method == "POST" && call.run != standin::Acknowledge && !std::regex_search(name, harmless))
            EXPECT_NE(tried.find(name), std::string::npos) << name;
    }
}

}  // namespace
}  // namespace tovrik
