#include "core/switches/PlayerBan.h"

#include <gtest/gtest.h>

#include "core/scenes/SceneNames.h"
#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "engine/scene/Scenes.h"
#include "localization/Localized.h"
#include "tests/Texts.h"
#include "tests/backend/BackendFixture.h"

namespace tovrik {
namespace {

struct Bans : CleanProcess {
    LogCapture log;
};

TEST_F(Bans, AreReadFromTheAnswersFields) {
    struct Case {
        const char *seconds, *reason;
        bool isReadable;
        int left;
        const char* why;
    };
    for (const Case& one : {Case{"120", "\"insults\"", true, 120, "insults"},
                            {"\" 60 \"", "null", true, 60, ""},
                            {"3153600000", " ", true, 2'147'483'647, ""},  // a hundred years
                            {"0", "", true, 0, ""},
                            {"-5", "", true, 0, ""},
                            {"", "", false, 0, ""},
                            {"null", "null", false, 0, ""},
                            {"12.5", "", false, 0, ""},
                            {"NULL", "", false, 0, ""}}) {
        PlayerBan::Apply(one.seconds, one.reason);
        EXPECT_EQ(PlayerBan::Resolved(), one.isReadable) << one.seconds;
        EXPECT_EQ(PlayerBan::Blocked(), one.left > 0) << one.seconds;
        EXPECT_EQ(PlayerBan::SecondsLeft(), one.left);
        EXPECT_EQ(PlayerBan::Reason(), one.why);
    }
    EXPECT_EQ(log.Count("Duree illisible"), 2);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Bannissement] Duree illisible : 12.5. On laisse jouer."));
}

TEST_F(Bans, AreToldOnce) {
    int changes = 0;
    const auto heard = PlayerBan::Changed.On([&] { ++changes; });
    PlayerBan::Apply("120", "spam");
    PlayerBan::Apply("120", "spam");
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(log.Count("[Bannissement] Mur : pose. Motif : spam."), 1);
    EXPECT_EQ(PlayerBan::Explain(), "Compte banni, 120 secondes restantes. Motif : spam.");
    PlayerBan::Apply("", "");  // the server has nothing to say: let them play
    EXPECT_FALSE(PlayerBan::Blocked());
    EXPECT_EQ(changes, 2);
}

TEST_F(Bans, LastAWholeNumberOfTheLargestUnit) {
    World world;
    Localized::ResetState();
    Resources::SetFolders({folder});
    Files::Replace(folder / "texts/en.json",
                   R"({"ban.minute": "{0} minute", "ban.minutes": "{0} minutes", "ban.hour": "{0} hour",
                       "ban.hours": "{0} hours", "ban.day": "{0} day", "ban.days": "{0} days"})");
    ShowTextsIn("en");
    for (const auto& [seconds, text] : {std::pair(0, "1 minute"),
                                        {59, "1 minute"},
                                        {61, "2 minutes"},
                                        {3600, "1 hour"},
                                        {3601, "2 hours"},
                                        {86'399, "24 hours"},
                                        {86'400, "1 day"},
                                        {90'000, "2 days"}})
        EXPECT_EQ(PlayerBan::Describe(seconds), text) << seconds;
    Resources::SetFolders({});
    Localized::ResetState();
}

struct BanChecks : BackendFixture {
    int answers = 0;
    BanChecks() { TovrikBackend::Instance(); }
    int Asked() const { return server.Requests("Doriv.php?action=CheckBan"); }
    void Verify() {
        PlayerBan::VerifyBeforePlay([this] { ++answers; });
        Settle();
    }
};

TEST_F(BanChecks, PlayersAreCheckedOnceAMinute) {
    SignIn("Anna");
    Verify();
    Verify();
    EXPECT_EQ(answers, 2);
    EXPECT_EQ(Asked(), 1);
    Frame(PlayerBan::FreshSeconds);
    Verify();
    EXPECT_EQ(Asked(), 2);

    SignIn("Ben", {.banSeconds = 600});
    Frame(PlayerBan::FreshSeconds);
    PlayerBan::VerifyBeforePlay([] { EXPECT_TRUE(PlayerBan::Blocked()); });
    Settle();
    Frame(PlayerBan::FreshSeconds);
    Verify();  // the ban is known
    PlayerBan::CheckAfterKick();
    Settle();
    EXPECT_EQ(Asked(), 3);
}

TEST_F(BanChecks, AKickMayBeABan) {
    SignIn("Ben", {.banSeconds = 600});
    Scenes::Register(SceneNames::Results, [](Node*) {});
    Scenes::LoadNow(SceneNames::Results);
    PlayerBan::CheckAfterKick();
    Settle();
    EXPECT_FALSE(PlayerBan::Blocked());  // the game was over: nobody was kicked

    Scenes::Register(SceneNames::Lobby, [](Node*) {});
    Scenes::LoadNow(SceneNames::Lobby);
    PlayerBan::CheckAfterKick();
    Settle();
    EXPECT_TRUE(PlayerBan::Blocked());
}

}  // namespace
}  // namespace tovrik
