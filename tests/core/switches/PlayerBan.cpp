#include "core/switches/PlayerBan.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

struct Bans : CleanProcess {
    LogCapture log;
    Bans() { PlayerBan::ResetState(); }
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

}  // namespace
}  // namespace tovrik
