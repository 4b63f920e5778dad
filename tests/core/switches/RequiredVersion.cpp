#include "core/switches/RequiredVersion.h"

#include "engine/base/Log.h"
#include "engine/device/Application.h"
#include "tests/Fixtures.h"

namespace tovrik {

TEST(RequiredVersion, ComparesNumbersBetweenDots) {
    const struct {
        const char *local, *wanted;
        bool isOlder;
    } cases[] = {
        {"1.4.2", "1.4.10", true},   {"1.4", "1.4.0", false},    {"1.4.0", "1.4", false}, {"1.9.9", "2", true},
        {"2.0.1", "2", false},       {"1.4.1", "1.4.2b", false}, {"1.3", "1.4.2b", true}, {"1", " ", false},
        {"1", "99999999999", false}, {"", "1", false},           {"1.0", "1. 1 ", true},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(RequiredVersion::IsOlder(one.local, one.wanted), one.isOlder) << one.local << " " << one.wanted;
    }
}

struct RequiredVersionTest : CleanProcess {};

TEST_F(RequiredVersionTest, TheServersVersionIsCleanedAndAnnouncedOnce) {
    RequiredVersion::ResetState();
    Application::SetVersion("1.4.2");
    LogCapture log;
    int changes = 0;
    const Subscription heard = RequiredVersion::Changed.On([&] { ++changes; });
    RequiredVersion::Apply("");
    for (int i = 0; i < 2; ++i) RequiredVersion::Apply(" \" 1.5 \" ");
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(RequiredVersion::Required(), "1.5");
    EXPECT_TRUE(RequiredVersion::UpdateNeeded());
    EXPECT_EQ(log.Count("[Version] Ce build est en 1.4.2, le serveur exige 1.5 : mise a jour imposee."), 1);
    RequiredVersion::Apply("1.4");
    EXPECT_FALSE(RequiredVersion::UpdateNeeded());
    EXPECT_EQ(changes, 2);
}

}  // namespace tovrik
