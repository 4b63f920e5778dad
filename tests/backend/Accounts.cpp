#include "backend/AccountErrors.h"
#include "backend/DeviceKey.h"
#include "backend/DiscordReward.h"
#include "backend/TovrikAccounts.h"
#include "tests/backend/BackendFixture.h"

namespace tovrik {
namespace {

constexpr const char *Claim = "DorivAccount.php?action=ClaimAccount", *SetHandle = "DorivAccount.php?action=SetHandle",
                     *Login = "DorivAccount.php?action=LoginDiscord", *Bind = "DorivAccount.php?action=BindDevice",
                     *Delete = "DorivAccount.php?action=DeleteAccount", *Check = "DorivAccount.php?action=CheckHandle";

struct AccountsTest : BackendFixture {
    const AccountResult noAnswer = AccountResult::Failed("(no answer)");
    AccountResult result = noAnswer;
    TovrikAccounts::OnResult keep = [this](const AccountResult& given) {
        EXPECT_EQ(result.error, noAnswer.error) << "answered twice";
        result = given;
    };

    AccountsTest() {
        DeviceKey::Source = [] { return "android:phone-1"; };
        GameSession::Instance();
    }

    TovrikAccounts& Accounts() { return *TovrikAccounts::Instance(); }
    std::string Bound() { return Settings::GetText(TovrikAccounts::DeviceBoundKey); }
    void AnswerWith(const std::string& operation, const std::string& body) {
        server.ClearFaults();
        server.Inject({.operation = operation, .body = body});
        result = noAnswer;
    }
};

TEST_F(AccountsTest, AReinstalledGameFindsItsAccountAgain) {
    Accounts().ClaimWithHandle("Anna", keep);
    Settle();
    EXPECT_TRUE(result.success);
    const std::string id = MobileAccount::Id();
    EXPECT_EQ(MobileAccount::Handle(), "Anna");
    EXPECT_EQ(Bound(), id);
    EXPECT_EQ(Sent(Claim, "platform"), "android");

    Settings::DeleteAll();
    ProtectedStore::Delete(MobileAccount::TokenKey);
    MobileAccount::ResetState();
    result = noAnswer;
    Accounts().ClaimWithHandle("Somebody", keep);
    Settle();
    EXPECT_EQ(MobileAccount::Id(), id);
    EXPECT_TRUE(log.Has("[Compte] Cet appareil avait deja un compte : Anna (" + id + ") retrouve."));
    EXPECT_FALSE(log.Has(MobileAccount::Token()));
}

TEST_F(AccountsTest, OnlyAClaimThatSendsTheDeviceKeyBindsTheDevice) {
    const BackendAccount anna = SignIn("Anna");
    AnswerWith(Login, R"({"success":true,"accountId":")" + anna.id + R"(","token":")" + anna.token + "\"}");
    Accounts().LoginWithDiscord("code", "game://back", keep);
    Settle();
    EXPECT_TRUE(result.success);
    EXPECT_EQ(MobileAccount::Handle(), anna.id) << "the id stands in for a missing handle";
    EXPECT_EQ(Bound(), "");

    server.Inject({.operation = Bind, .times = 1, .hangUp = true});
    for (const std::string& bound : {std::string(), anna.id, anna.id}) {  // only what was heard is kept
        Accounts().BindDeviceIfNeeded();
        Settle();
        EXPECT_EQ(Bound(), bound);
    }
    EXPECT_EQ(server.Requests(Bind), 2);
}

TEST_F(AccountsTest, AnAccountIsStoredWholeOrNotAtAll) {
    const BackendAccount anna = SignIn("Anna");
    AnswerWith(Claim, R"({"success":true,"accountId":"b2","handle":"Ben","needsHandle":true})");
    Accounts().ClaimWithDiscord("code", "game://back", "", keep);
    Settle();
    EXPECT_TRUE(result.success && result.needsHandle);
    EXPECT_EQ(MobileAccount::Id(), anna.id);
    EXPECT_EQ(MobileAccount::Handle(), "Anna");
    EXPECT_EQ(Sent(Claim, "handle"), "(absent)");
}

TEST_F(AccountsTest, ANewHandleIsKeptOnlyOnceTheBackendHasIt) {
    Accounts().SetHandle("Anna", keep);
    EXPECT_EQ(result.error, AccountErrors::NotFound) << "without an account there is nothing to ask";

    server.AddAccount({.handle = "Ben"});
    SignIn("Anna");
    for (const auto& [handle, error] : {std::pair("Ben", "handle_taken"), std::pair("Zoé", "")}) {
        result = noAnswer;
        Accounts().SetHandle(handle, keep);
        Settle();
        EXPECT_EQ(result.error, error);
    }
    EXPECT_EQ(MobileAccount::Handle(), "Zoé");
}

TEST_F(AccountsTest, BadAnswersChangeNoAccount) {
    for (const Trouble trouble : AllTroubles) {
        SCOPED_TRACE(trouble);
        const BackendAccount anna = SignInAnew();
        const std::string handle = MobileAccount::Handle();
        const bool isEmptySuccess = trouble == Trouble::WrongTypes;
        const auto expect = [&](const char* operation, const std::string& error) {
            SCOPED_TRACE(operation);
            EXPECT_EQ(result.error, error);
            result = noAnswer;
        };

        AskThrough(trouble, SetHandle, [&] { Accounts().SetHandle("New", keep); });
        expect(SetHandle, isEmptySuccess ? "" : "server_error");
        if (trouble == Trouble::AccountChanged) {
            EXPECT_NE(MobileAccount::Handle(), "New") << "an old answer has renamed the new account";
            continue;
        }
        AskThrough(trouble, Claim, [&] { Accounts().ClaimWithHandle("Newer", keep); });
        expect(Claim, isEmptySuccess ? "" : "server_error");
        if (!isEmptySuccess) {
            AskThrough(trouble, Delete, [&] { Accounts().DeleteAccount(keep); });
            expect(Delete, "server_error");
        }
        EXPECT_EQ(MobileAccount::Id(), anna.id);
        EXPECT_EQ(MobileAccount::Handle(), handle);
        EXPECT_EQ(MobileAccount::Token(), anna.token);
    }
}

TEST_F(AccountsTest, AnswersThatCannotBeReadAreLoggedWithoutTokens) {
    const BackendAccount anna = SignIn("Anna");
    const std::string longName = R"({"success":true,"handle":")" + std::string(250, 'x') + R"(",")";
    const struct {
        std::string body, shown;
    } cases[] = {
        {R"({"token":"s3cret","success":tr)", R"({"token***)"},
        {R"({"accountToken" : 's3cret')", R"({"accountToken***)"},
        {R"(array(2) { ["TOKEN"]=> string(6) "s3cret" })", R"(array(2) { ["TOKEN***)"},
        {longName + R"(token":"s3cret)" + std::string(100, 's'), longName + "token***"},  // no closing quote in sight
        {"<b>Refused: " + anna.token + "</b>", "<b>Refused: ***</b>"},
        {"<b>" + std::string(400, 'z'), "<b>" + std::string(297, 'z')},
        {"", "(corps vide — PHP qui fatalise, ou fichier absent)"},
    };
    for (const auto& [body, shown] : cases) {
        SCOPED_TRACE(body);
        log.Clear();
        AnswerWith(Claim, body);
        Accounts().ClaimWithHandle("Anna", keep);
        Settle();
        EXPECT_EQ(result.error, "server_error");
        EXPECT_TRUE(log.Has(LogLevel::Warning, "[Compte] creation de compte : reponse illisible ("));
        EXPECT_TRUE(log.Has("). Corps recu : " + shown));
        EXPECT_FALSE(log.Has("s3cr"));
        EXPECT_FALSE(log.Has(anna.token));
        EXPECT_FALSE(log.Has(std::string(298, 'z')));
    }
}

TEST_F(AccountsTest, HandlesAreCheckedWithTheBackend) {
    server.AddAccount({.handle = "Ben"});
    HandleCheck check;
    const auto ask = [&](const char* handle) {
        check = {.error = "(no answer)"};
        Accounts().CheckHandle(handle, [&](const HandleCheck& given) { check = given; });
        Settle();
        return check;
    };
    EXPECT_EQ(ask("").error, "handle_invalid");
    EXPECT_EQ(server.Requests(Check), 0);
    EXPECT_TRUE(ask("Anna").available);
    EXPECT_EQ(ask("Ben").error, "handle_taken");
    EXPECT_TRUE(check.reached);
    server.Inject({.operation = Check, .status = 503});
    EXPECT_FALSE(ask("Anna").reached);
}

TEST_F(AccountsTest, ADeletionTakesTheWholeSaveWithIt) {
    for (const char* body : {"", R"({"success":false,"error":"not_found"})"}) {
        SCOPED_TRACE(body);
        SignIn("Anna");
        DiscordReward::MarkLoggedIn("d1", "anna");
        DiscordReward::MarkJoined();
        Settings::SetInt("tovrik.xp", 900);
        result = noAnswer;
        if (*body) AnswerWith(Delete, body);
        Accounts().DeleteAccount(keep);
        Settle();
        EXPECT_TRUE(result.success);
        EXPECT_FALSE(MobileAccount::HasCredentials());
        EXPECT_FALSE(GameSession::HasPlatformIdentity());
        EXPECT_FALSE(DiscordReward::Unlocked());
        EXPECT_FALSE(Settings::Has("tovrik.xp"));
    }
    result = noAnswer;
    Accounts().DeleteAccount(keep);
    EXPECT_TRUE(result.success) << "without an account, only the save is left to erase";
    EXPECT_EQ(server.Requests(Delete), 2);
}

TEST_F(AccountsTest, ARefusedDeletionLeavesEverything) {
    SignIn("Anna");
    AnswerWith(Delete, R"({"success":false,"error":"rate_limited","message":"Later"})");
    Accounts().DeleteAccount(keep);
    Settle();
    EXPECT_EQ(result.error, AccountErrors::RateLimited);
    EXPECT_TRUE(MobileAccount::HasCredentials());
    EXPECT_TRUE(log.Has(LogLevel::Warning, "Suppression refusee : rate_limited. Motif du serveur : Later"));
}

TEST_F(AccountsTest, ADeletionAskedTwiceSparesTheNextAccount) {
    SignIn("Anna");
    server.Inject({.operation = Delete, .times = 1, .stallSeconds = 0.3});
    Accounts().DeleteAccount();
    Accounts().DeleteAccount(keep);
    FramesUntil([&] { return !MobileAccount::HasCredentials(); });
    const BackendAccount next = SignIn("Zoé");
    Settle();
    EXPECT_EQ(MobileAccount::Id(), next.id);
    EXPECT_TRUE(result.success);
}

TEST_F(AccountsTest, EveryErrorHasAText) {
    EXPECT_EQ(AccountErrors::KeyFor("handle_taken"), "account.error.handleTaken");
    EXPECT_EQ(AccountErrors::KeyFor(""), "account.error.server");
    EXPECT_FALSE(log.Has("Slug d'erreur inconnu"));
    EXPECT_EQ(AccountErrors::KeyFor("HANDLE_TAKEN"), "account.error.server");
    EXPECT_EQ(log.Count("[Compte] Slug d'erreur inconnu de ce build : HANDLE_TAKEN."), 1);
}

}  // namespace
}  // namespace tovrik
