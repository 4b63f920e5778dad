#include "backend/DiscordReward.h"
#include "backend/LookingForMates.h"
#include "backend/ReferralReward.h"
#include "engine/device/Application.h"
#include "tests/backend/BackendFixture.h"

namespace tovrik {
namespace {

constexpr const char* SetRoomInfo = "Doriv.php?action=SetRoomInfo";
constexpr const char* GetRoomInfos = "Doriv.php?action=GetRoomInfos";
constexpr const char* Redeem = "DorivInvite.php?action=RedeemInviteCode";
constexpr const char* GetCode = "DorivInvite.php?action=GetInviteCode";
constexpr const char* ShareCode = "DorivInvite.php?action=ShareInviteCode";
constexpr const char* Invite = "Doriv.php?action=InviteFriend";
constexpr const char* Cancel = "Doriv.php?action=CancelInvite";
constexpr const char* Mates = "DorivDiscord.php?LookingForMates=1";
constexpr const char* RoomCreated = "DorivDiscord.php?MultiRoomCreated=1";

struct RoomsTest : BackendFixture {
    TovrikBackend& backend = *TovrikBackend::Instance();

    void AnswerOnce(const char* operation, const char* body) {
        server.Inject({.operation = operation, .times = 1, .body = body});
    }
    // What `ask` hands to its callback, once everything has settled.
    template <class T, class F> std::optional<T> Ask(F ask) {
        std::optional<T> given;
        ask([&](const T& value) {
            EXPECT_FALSE(given) << "answered twice";
            given = value;
        });
        Settle();
        return given;
    }
};

TEST_F(RoomsTest, ADescriptionIsSavedRefusedOrUnknown) {
    std::string kept;
    std::optional<RoomInfoAnswer> result;
    const auto publish = [&](bool isPublic) {
        result.reset();
        backend.PublishRoomInfo("ROOM1", isPublic, "Chez Anna", [&](RoomInfoAnswer answer, const std::string& text) {
            result = answer;
            kept = text;
        });
    };
    publish(true);
    EXPECT_EQ(result, RoomInfoAnswer::Unknown) << "nobody is signed in";

    SignIn("Anna");
    publish(true);
    Settle();
    EXPECT_EQ(result, RoomInfoAnswer::Saved);
    EXPECT_EQ(kept, "Chez Anna");
    EXPECT_EQ(Sent(SetRoomInfo, "roomCode"), "ROOM1");
    publish(false);
    Settle();
    EXPECT_EQ(Sent(SetRoomInfo, "roomCode"), "") << "a private room's code stays private";

    for (const auto& [body, answer] : {std::pair(R"({"refused":"blocked","description":"x"})", RoomInfoAnswer::Refused),
                                       std::pair(R"({"refused":"late","description":"x"})", RoomInfoAnswer::Unknown)}) {
        AnswerOnce(SetRoomInfo, body);
        publish(true);
        Settle();
        EXPECT_EQ(result, answer) << body;
        EXPECT_EQ(kept, "");
    }
    for (const Trouble trouble : AllTroubles) {
        if (trouble == Trouble::WrongTypes) continue;  // "success" is right, and no more is needed
        AskThrough(trouble, SetRoomInfo, [&] { publish(true); });
        EXPECT_EQ(result, RoomInfoAnswer::Unknown) << trouble;
    }
}

TEST_F(RoomsTest, RoomsAreAskedForByTheHundred) {
    std::string asked;
    Http::SetResponder([&](const HttpRequest& request) -> std::optional<HttpOutcome> {
        asked = request.url.substr(request.url.find("Doriv.php"));
        return HttpOutcome{
            .kind = HttpOutcome::Kind::Success,
            .body = R"({"success":true,"rooms":[{"roomCode":"A","hostName":"Zoé","simulatedFriend":true}]})"};
    });
    std::optional<std::vector<RoomInfoEntry>> rooms;
    const auto fetch = [&](const std::vector<std::string>& codes) {
        backend.FetchRoomInfos(codes, [&](auto answer) { rooms = std::move(answer); });
    };
    fetch({"", ""});
    Settle();
    EXPECT_EQ(asked, GetRoomInfos);
    ASSERT_EQ(rooms->size(), 1u);
    EXPECT_EQ(rooms->front().hostName, "Zoé");
    EXPECT_TRUE(rooms->front().simulatedFriend);

    std::vector<std::string> codes(150, "A&B");
    codes.insert(codes.begin(), "");
    fetch(codes);
    Settle();
    std::string wanted = std::string(GetRoomInfos) + "&codes=A%26B";
    for (int i = 1; i < 100; ++i) wanted += "%2CA%26B";
    EXPECT_EQ(asked, wanted);

    Http::SetResponder({});
    AnswerOnce(GetRoomInfos, R"({"success":true})");
    fetch({});
    Settle();
    EXPECT_TRUE(rooms && rooms->empty()) << "no rooms is an answer";
    for (const Trouble trouble :
         {Trouble::TimeOut, Trouble::Refused, Trouble::HttpError, Trouble::EmptyBody, Trouble::NotJson}) {
        rooms.emplace();
        AskThrough(trouble, GetRoomInfos, [&] { fetch({}); });
        EXPECT_FALSE(rooms) << trouble;
    }
}

TEST_F(RoomsTest, AnInvitationCodeIsReadSharedAndRedeemed) {
    using Result = RedeemResult;
    const auto redeem = [&](const std::string& code) {
        return Ask<Result>([&](auto done) { backend.RedeemInviteCode(code, done); });
    };
    const auto state = [&] { return *Ask<InviteCodeState>([&](auto done) { backend.FetchInviteCode(done); }); };
    EXPECT_FALSE(state().ok);
    EXPECT_EQ(redeem("X"), Result::Unreachable);

    SignIn("Anna");
    EXPECT_TRUE(state().ok);
    EXPECT_NE(state().code, "");
    EXPECT_EQ(Ask<std::string>([&](auto done) { backend.ShareInviteCode(done); }), state().code);
    EXPECT_EQ(redeem("MILOU7"), Result::Granted);
    EXPECT_EQ(redeem("MILOU7"), Result::Already);
    EXPECT_EQ(state().redeemedCode, "MILOU7");
    const std::pair<const char*, Result> refusals[] = {{"unknown", Result::Unknown},
                                                       {"used", Result::Used},
                                                       {"self", Result::Self},
                                                       {"tooOld", Result::TooOld},
                                                       {"sameDevice", Result::SameDevice},
                                                       {"expired", Result::Unreachable}};
    for (const auto& [reason, result] : refusals) {
        AnswerOnce(Redeem, (R"({"reason":")" + std::string(reason) + "\"}").c_str());
        EXPECT_EQ(redeem("X"), result) << reason;
    }

    ReferralReward::MarkInviteSent("ben");
    AnswerOnce(GetCode, R"({"success":true,"referralUnlocked":true})");
    EXPECT_TRUE(state().ok);
    EXPECT_TRUE(ReferralReward::Unlocked());
    EXPECT_EQ(ReferralReward::PendingFriend(), "ben");
}

TEST_F(RoomsTest, BadAnswersToInvitationsChangeNothing) {
    for (const Trouble trouble : AllTroubles) {
        SCOPED_TRACE(trouble);
        SignInAnew();
        std::optional<RedeemResult> redeemed;
        std::optional<InviteResult> invited;
        std::optional<bool> cancelled;
        std::optional<std::string> shared;
        const bool isRight = trouble == Trouble::WrongTypes;  // "success" is, and no more is needed
        AskThrough(trouble, Redeem, [&] { backend.RedeemInviteCode("MILOU7", [&](auto r) { redeemed = r; }); });
        AskThrough(trouble, ShareCode, [&] { backend.ShareInviteCode([&](auto& code) { shared = code; }); });
        AskThrough(trouble, Invite, [&] { backend.InviteFriend("carl", [&](auto r) { invited = r; }); });
        EXPECT_EQ(redeemed, isRight ? RedeemResult::Granted : RedeemResult::Unreachable);
        EXPECT_EQ(shared, "");
        EXPECT_EQ(invited, isRight ? InviteResult::Sent : InviteResult::Unreachable);
        EXPECT_EQ(ReferralReward::PendingFriend(), isRight ? "carl" : "");
        ReferralReward::MarkInviteSent("dora");
        AskThrough(trouble, Cancel, [&] { backend.CancelInvite([&](bool done) { cancelled = done; }); });
        EXPECT_EQ(cancelled, isRight);
        EXPECT_EQ(ReferralReward::PendingFriend(), isRight ? "" : "dora");
        ReferralReward::Forget();
    }
}

TEST_F(RoomsTest, ACodeOfTheNextAccountIsNotTakenForThatOfTheOneBefore) {
    const BackendAccount ben = SignIn("Ben");
    std::optional<RedeemResult> redeemed;
    const auto redeem = [&] { backend.RedeemInviteCode("MILOU7", [&](auto result) { redeemed = result; }); };
    redeem();
    Settle();
    EXPECT_EQ(redeemed, RedeemResult::Granted);
    SignIn("Anna");
    redeem();
    MobileAccount::Store(ben.id, "Ben", ben.token);
    GameSession::ApplyPlatformIdentity(ben.id, "Ben", "");
    Settle();
    EXPECT_EQ(redeemed, RedeemResult::Unreachable);
}

TEST_F(RoomsTest, ABrokenScriptThatPrintsTheFormLogsNoToken) {
    const BackendAccount anna = SignIn("Anna");
    DiscordReward::MarkLoggedIn("d1", "anna");
    const std::string dump = "Fatal error: [accountToken] => " + anna.token;
    AnswerOnce(GetCode, dump.c_str());
    AnswerOnce(Mates, dump.c_str());
    backend.FetchInviteCode([](const InviteCodeState&) {});
    LookingForMates::Set(true);
    MobileAccount::Store(anna.id, "Anna", "renewed meanwhile");
    Settle();
    EXPECT_EQ(log.Count("[accountToken] => ***"), 2);
}

TEST_F(RoomsTest, AFriendIsInvitedOrNot) {
    const auto invite = [&](const std::string& id) {
        return Ask<InviteResult>([&](auto done) { backend.InviteFriend(id, done); });
    };
    EXPECT_EQ(invite("ben"), InviteResult::Unreachable);
    SignIn("Anna");
    EXPECT_EQ(invite(""), InviteResult::Unreachable);
    AnswerOnce(Invite, R"({"reason":"alreadyPlayer"})");
    EXPECT_EQ(invite("ben"), InviteResult::AlreadyPlayer);
    AnswerOnce(Invite, R"({"reason":"busy"})");
    EXPECT_EQ(invite("ben"), InviteResult::Refused);
    EXPECT_EQ(ReferralReward::PendingFriend(), "");
    EXPECT_EQ(invite("ben"), InviteResult::Sent);
    EXPECT_EQ(ReferralReward::PendingFriend(), "ben");
    EXPECT_EQ(Ask<bool>([&](auto done) { backend.CancelInvite(done); }), true);
    EXPECT_EQ(ReferralReward::PendingFriend(), "");
}

TEST_F(RoomsTest, NoticesNeedSomethingToSay) {
    backend.NotifyWinner(1, 4);
    EXPECT_TRUE(log.Has("[Backend] Classement non annonce : place 1, identite de plateforme non."));
    SignIn("Anna", {.country = "FR"});
    backend.NotifyWinner(0, 4);
    EXPECT_TRUE(log.Has("[Backend] Classement non annonce : place 0, identite de plateforme oui."));
    backend.NotifyThemePublished(" ", "7");
    EXPECT_TRUE(log.Has("[Backend] Pack non annonce : nom ' ', identite de plateforme oui."));
    backend.LinkDiscordAccount("");

    Settings::SetText("tovrik.region", "eu");
    backend.NotifyRoomCreated("ROOM1", false);
    backend.NotifyWinner(2, 4);
    backend.NotifyThemePublished("Chats", "7");
    backend.LinkDiscordAccount("d1");
    Settle();
    EXPECT_EQ(Sent(RoomCreated, "roomCode"), "");
    EXPECT_EQ(Sent(RoomCreated, "region"), "eu");
    EXPECT_EQ(Sent(RoomCreated, "countryCode"), "FR");
    EXPECT_EQ(Sent("DorivDiscord.php?WinnerAnnounced=1", "topPosition"), "2");
    EXPECT_EQ(Sent("DorivDiscord.php?ThemePublished=1", "themeName"), "Chats");
    EXPECT_EQ(Sent("Doriv.php?action=DiscordLinkSteam", "steam_id"), MobileAccount::Id());
    for (const char* label : {"RoomCreated", "Winner top 2", "Pack publie 'Chats'", "DiscordLinkSteam"})
        EXPECT_TRUE(log.Has(std::string("[Backend] ") + label + " transmis.")) << label;
}

TEST_F(RoomsTest, DiscordMembershipIsPlainText) {
    const auto isMember = [&](const char* body) {
        AnswerOnce("Doriv.php?exist", body);
        return *Ask<bool>([&](auto done) { backend.CheckDiscordMember("d1", done); });
    };
    EXPECT_TRUE(isMember(" TRUE "));
    EXPECT_FALSE(isMember("1"));
    EXPECT_FALSE(*Ask<bool>([&](auto done) { backend.CheckDiscordMember(" ", done); }));
}

// ---- Looking for teammates ----

TEST_F(RoomsTest, TheSearchForTeammatesIsToldToDiscord) {
    int changes = 0;
    const Subscription counting = LookingForMates::Changed.On([&] { ++changes; });
    SignIn("Anna");
    LookingForMates::Set(true);
    Settle();
    EXPECT_EQ(server.Requests(Mates), 0) << "no Discord account is linked";
    LookingForMates::Set(false);

    DiscordReward::MarkLoggedIn("d1", "anna");
    LookingForMates::ClearOnStartup();
    LookingForMates::ClearOnStartup();
    Settle();
    EXPECT_EQ(server.Requests(Mates), 1);
    EXPECT_EQ(Sent(Mates, "on"), "0");

    LookingForMates::Set(true);
    LookingForMates::Set(true);
    Settle();
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(server.Requests(Mates), 2);
    EXPECT_EQ(Sent(Mates, "discordUserId"), "d1");

    backend.NotifyRoomCreated("ROOM1", true);
    Settle();
    EXPECT_EQ(Sent(Mates, "roomCode"), "ROOM1");
    EXPECT_EQ(Sent(RoomCreated, "roomCode"), "ROOM1");
}

TEST_F(RoomsTest, QuittingWaitsForTheSearchToBeWithdrawn) {
    LookingForMates::HookQuit();
    SignIn("Anna");
    DiscordReward::MarkLoggedIn("d1", "anna");
    LookingForMates::Set(true);
    Settle();

    double timeout = 0;
    Http::SetResponder([&](const HttpRequest& request) -> std::optional<HttpOutcome> {
        timeout = request.timeoutSeconds;
        return std::nullopt;
    });
    Application::Quit();
    EXPECT_FALSE(Application::DecideQuit());
    EXPECT_FALSE(LookingForMates::Active());
    FramesUntil([] { return Application::DecideQuit(); });
    EXPECT_EQ(timeout, LookingForMates::QuitTimeoutSeconds);
    EXPECT_EQ(Sent(Mates, "on"), "0");
}

TEST_F(RoomsTest, QuittingDoesNotWaitWithoutReason) {
    LookingForMates::HookQuit();
    LookingForMates::Set(true);  // but no Discord account is linked
    Application::Quit();
    EXPECT_TRUE(Application::DecideQuit());
}

}  // namespace
}  // namespace tovrik
