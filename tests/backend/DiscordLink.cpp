#include "backend/DiscordReward.h"
#include "backend/DiscordWebLink.h"
#include "backend/TovrikAccounts.h"
#include "engine/device/Application.h"
#include "tests/FakeDevice.h"
#include "tests/backend/BackendFixture.h"

namespace tovrik {
namespace {

constexpr const char *Start = "DorivDiscordOAuth.php?action=Start", *Status = "DorivDiscordOAuth.php?action=Status";
constexpr const char *Linked = R"({"success":true,"linked":true,"discordUserId":"d1","discordName":"anna"})",
                     *Member =
                         R"({"success":true,"linked":true,"discordUserId":"d1","discordName":"anna","member":true})";

struct DiscordLinkTest : BackendFixture {
    std::shared_ptr<FakeDevice> device = std::make_shared<FakeDevice>();

    DiscordLinkTest() {
        SetDevice(device);
        Deployment::SetForTests({.backendBaseUrl = server.Url(), .discordInviteUrl = "https://discord.example/join"});
    }
    IDiscordService& Discord() {
        if (!DiscordServices::Current()) DiscordWebLink::Install();
        return *DiscordServices::Current();
    }
    void ComeBack() {
        Application::SetFocus(false);
        Application::SetPaused(true);
        Application::SetPaused(false);
        Application::SetFocus(true);
        Settle();
    }
    void AnswerWith(const std::string& operation, const std::string& body) {
        server.ClearFaults();
        server.Inject({.operation = operation, .body = body});
    }
    void LogIn() {
        Discord().Login();
        Settle();
        AnswerWith(Status, Linked);
        ComeBack();
    }
};

TEST_F(DiscordLinkTest, LeadsFromTheLoginToTheReward) {
    Discord().Login();
    EXPECT_EQ(Discord().StatusKey(), "discord.unavailable");
    Discord().OpenServer();
    EXPECT_EQ(Discord().StatusKey(), "discord.loginFirst");

    SignIn("Anna");
    Discord().Login();
    EXPECT_TRUE(Discord().IsBusy());
    EXPECT_EQ(Discord().StatusKey(), "discord.authorizing");
    Settle();
    ASSERT_EQ(device->openedSecretly.size(), 1u);
    EXPECT_TRUE(device->openedSecretly[0].starts_with(server.Url() + "/discord/authorize?"));
    ComeBack();
    EXPECT_EQ(server.Requests(Status), 1) << "focus and resume are one return";
    EXPECT_EQ(Discord().StatusKey(), "discord.authorizeThenReturn") << "not decided in the browser yet";

    AnswerWith(Status, Linked);
    ComeBack();
    EXPECT_EQ(DiscordReward::UserId(), "d1");
    EXPECT_EQ(Discord().StatusKey(), "discord.joinThenReturn");
    Discord().OpenServer();
    EXPECT_EQ(device->opened.back(), "https://discord.example/join");
    ComeBack();
    EXPECT_EQ(Discord().StatusKey(), "discord.notYet");
    AnswerWith(Status, Member);
    Discord().Verify();
    Settle();
    EXPECT_EQ(Discord().StatusKey(), "discord.done");
    EXPECT_TRUE(DiscordReward::Unlocked());
    EXPECT_FALSE(Discord().IsBusy());
}

TEST_F(DiscordLinkTest, AJoinMadeElsewhereIsFoundAtLaunch) {
    SignIn("Anna");
    DiscordReward::MarkLoggedIn("d0", "somebody else");
    AnswerWith(Status, Member);
    DiscordWebLink::Install();
    Settle();
    EXPECT_TRUE(log.Has("[Discord] Liaison web installee (mobile). Disponible : True."));
    EXPECT_EQ(DiscordReward::UserId(), "d1");
    EXPECT_TRUE(DiscordReward::JoinedServer());
}

TEST_F(DiscordLinkTest, OnlySafeWebPagesAreOpened) {
    SignIn("Anna");
    for (const char* url : {"", "http://discord.example/login", "file:///etc/passwd", "intent://pay#Intent;end",
                            "--help", "https://user@evil.example/"}) {
        SCOPED_TRACE(url);
        AnswerWith(Start, std::string(R"({"success":true,"url":")") + url + "\"}");
        Discord().Login();
        Settle();
        EXPECT_EQ(Discord().StatusKey(), "discord.loginFailed");
        EXPECT_FALSE(Discord().IsBusy());
        ComeBack();
        EXPECT_EQ(server.Requests(Status), 0);
    }
    EXPECT_TRUE(device->openedSecretly.empty());

    device->canOpen = false;
    server.ClearFaults();
    Discord().Login();
    Settle();
    EXPECT_EQ(Discord().StatusKey(), "discord.loginFailed") << "no browser came up";
    DiscordReward::MarkLoggedIn("d1", "Anna");
    Discord().OpenServer();
    EXPECT_EQ(Discord().StatusKey(), "discord.notOpened");
}

TEST_F(DiscordLinkTest, AnAnswerOfBeforeBringsNoLinkBack) {
    SignIn("Anna");
    LogIn();
    AnswerWith(Status, Member);
    Discord().Verify();
    EXPECT_TRUE(Discord().IsBusy());
    Discord().Unlink();
    EXPECT_FALSE(Discord().IsBusy());
    EXPECT_EQ(Discord().StatusKey(), "");
    Settle();
    EXPECT_FALSE(DiscordReward::LoggedIn());
    EXPECT_EQ(Discord().StatusKey(), "");

    // Another Discord account at once: the return from its login is checked.
    Discord().Login();
    Settle();
    ComeBack();
    EXPECT_TRUE(DiscordReward::JoinedServer());

    DiscordReward::Forget();
    Discord().Verify();
    EXPECT_TRUE(Discord().IsBusy());
    TovrikAccounts::ForgetEverything();
    EXPECT_FALSE(Discord().IsBusy());
    Settle();
    EXPECT_FALSE(DiscordReward::LoggedIn());
    EXPECT_FALSE(DiscordReward::Unlocked());
}

TEST_F(DiscordLinkTest, BadAnswersNeitherMakeNorBreakALink) {
    for (const Trouble trouble : AllTroubles) {
        SCOPED_TRACE(trouble);
        const bool isAnother = trouble == Trouble::AccountChanged;
        SignInAnew();
        device->openedSecretly.clear();
        AskThrough(trouble, Start, [&] { Discord().Login(); });
        EXPECT_EQ(Discord().StatusKey(), isAnother ? "" : "discord.loginFailed");
        EXPECT_TRUE(device->openedSecretly.empty());
        if (isAnother) continue;

        DiscordReward::MarkLoggedIn("d1", "anna");
        AskThrough(trouble, Status, [&] { Discord().Verify(); });
        EXPECT_EQ(Discord().StatusKey(), trouble == Trouble::WrongTypes ? "" : "discord.notYet");
        EXPECT_FALSE(Discord().IsBusy());
        EXPECT_TRUE(DiscordReward::LoggedIn());
        Discord().Unlink();
    }
    AnswerWith(Start, R"({"success":false,"reason":"not_configured"})");
    Discord().Login();
    Settle();
    EXPECT_EQ(Discord().StatusKey(), "discord.unavailable");
    EXPECT_TRUE(log.Has("[Discord] Adresse d'autorisation refusee : not_configured (corps : '{"));
    EXPECT_TRUE(log.Has("(corps : '(vide)')."));
    AnswerWith(Start, R"({"success":true,"url":"file:///login?state=k3y&scope=identify"})");
    Discord().Login();
    Settle();
    EXPECT_TRUE(log.Has("login?state=...&scope=identify"));
}

}  // namespace
}  // namespace tovrik
