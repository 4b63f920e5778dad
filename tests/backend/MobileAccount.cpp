#include "backend/MobileAccount.h"

#include <fstream>

#include "core/Deployment.h"
#include "engine/base/Log.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

struct MobileAccountTest : CleanProcess {
    LogCapture log;
    int changes = 0;
    Subscription counting;
    MobileAccountTest() {
        counting = MobileAccount::Changed.On([this] { ++changes; });
    }
    ~MobileAccountTest() override { EXPECT_FALSE(log.Has("s3cret")); }
};

TEST_F(MobileAccountTest, KeepsWholeAccountsAcrossRestarts) {
    EXPECT_FALSE(MobileAccount::HasCredentials());
    MobileAccount::Store("a1", "Anna", "s3cret");
    MobileAccount::Store("b2", "Ben", "");
    MobileAccount::Store("", "Ben", "x");
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(log.Count("[Compte] Reponse incomplete du serveur : rien n'est enregistre."), 2);

    Restart();
    MobileAccount::ResetState();
    EXPECT_TRUE(MobileAccount::HasCredentials());
    EXPECT_EQ(MobileAccount::Id(), "a1");
    EXPECT_EQ(MobileAccount::Token(), "s3cret");
    EXPECT_FALSE(Settings::Has(MobileAccount::TokenKey)) << "the token isn't a setting";

    MobileAccount::RenameTo("");
    MobileAccount::RenameTo("Zoé");
    EXPECT_EQ(MobileAccount::Handle(), "Zoé");
}

TEST_F(MobileAccountTest, ForgetsEverythingOnce) {
    MobileAccount::Store("a1", "Anna", "s3cret");
    MobileAccount::Forget();
    MobileAccount::Forget();
    MobileAccount::RenameTo("Zoé");
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(MobileAccount::Id() + MobileAccount::Handle() + MobileAccount::Token(), "");
    EXPECT_EQ(ProtectedStore::Get(MobileAccount::TokenKey), "");
}

TEST_F(MobileAccountTest, TakesOverATokenThatLayAmongTheSettings) {
    Settings::SetText(MobileAccount::IdKey, "a1");
    Settings::SetText(MobileAccount::HandleKey, "Anna");
    Settings::SetText(MobileAccount::TokenKey, "s3cret");
    EXPECT_TRUE(MobileAccount::HasCredentials());
    EXPECT_TRUE(ProtectedStore::Get(MobileAccount::TokenKey).starts_with("s3cret"));
    EXPECT_FALSE(Settings::Has(MobileAccount::TokenKey));
}

TEST_F(MobileAccountTest, ATokenIsWorthNothingToAnotherAccountOrBackend) {
    const auto use = [](const char* backend) { Deployment::SetForTests({.backendBaseUrl = backend}); };
    use("https://one.example");
    MobileAccount::Store("a1", "Anna", "s3cret");
    use("https://two.example");
    EXPECT_FALSE(MobileAccount::HasCredentials());
    EXPECT_EQ(MobileAccount::Id() + MobileAccount::Handle() + MobileAccount::Token(), "");
    for (const char* same : {"https://ONE.example:443", ""}) {
        use(same);
        EXPECT_TRUE(MobileAccount::HasCredentials()) << same;
    }
    Settings::SetText(MobileAccount::IdKey, "b2");  // the program ended between the two stores
    EXPECT_FALSE(MobileAccount::HasCredentials());
    EXPECT_EQ(MobileAccount::Token(), "");

    // As earlier versions left it: alone, and so of the account and the backend that are there.
    use("https://one.example");
    ProtectedStore::Set(MobileAccount::TokenKey, "older s3cret");
    MobileAccount::ResetState();
    EXPECT_EQ(MobileAccount::Token(), "older s3cret");
    use("https://two.example");
    EXPECT_EQ(MobileAccount::Token(), "");
    Deployment::ResetState();
}

TEST_F(MobileAccountTest, StoresNothingWhenTheTokenHasNoSafePlace) {
    MobileAccount::Store("a1", "Anna", "s3cret");
    Restart();
    EXPECT_EQ(MobileAccount::Handle(), "Anna");
    std::filesystem::remove_all(folder);
    std::ofstream(folder) << "in the way";
    MobileAccount::Store("b2", "Ben", "s3cret2");
    std::filesystem::remove(folder);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(MobileAccount::Handle(), "Anna");
}

}  // namespace
}  // namespace tovrik
