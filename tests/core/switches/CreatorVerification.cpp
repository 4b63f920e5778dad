#include "core/switches/CreatorVerification.h"

#include "tests/backend/BackendFixture.h"

namespace tovrik {

struct CreatorVerificationTest : BackendFixture {
    static constexpr const char* Operation = "Doriv.php?action=GetVerifiedCreators";

    void Ask(bool force) {
        CreatorVerification::Refresh(force);
        CreatorVerification::Refresh(force);  // while the first is on its way: no second request
        Settle();
    }
};

TEST_F(CreatorVerificationTest, TheListIsKeptForFiveMinutesAndThroughFailures) {
    server.Inject({.operation = Operation, .body = R"({"creators":["0","abc","42"]})"});
    int changes = 0;
    const Subscription heard = CreatorVerification::Changed.On([&] { ++changes; });
    Ask(false);
    Ask(false);
    EXPECT_EQ(server.Requests(Operation), 1);
    EXPECT_TRUE(CreatorVerification::IsVerified(42));
    EXPECT_FALSE(CreatorVerification::IsVerified(0));

    Frame(CreatorVerification::StaleSeconds);
    AskThrough(Trouble::HttpError, Operation, [&] { Ask(false); });
    Ask(true);
    EXPECT_EQ(server.Requests(Operation), 3);
    EXPECT_TRUE(CreatorVerification::Loaded());
    CreatorVerification::Forget();
    EXPECT_FALSE(CreatorVerification::IsVerified(42));
}

}  // namespace tovrik
