#include "engine/base/Workers.h"

#include <gtest/gtest.h>
#include <thread>

#include "engine/base/Log.h"

namespace tovrik {

TEST(Workers, JoinFinishesEverythingPosted) {
    std::atomic<int> done = 0;
    for (int round = 0; round < 20; ++round) {
        for (int i = 0; i < 50; ++i)
            Workers::Post([&] {
                Workers::Post([&] { ++done; });  // also what work posts meanwhile
                ++done;
            });
        Workers::JoinAll();
        EXPECT_EQ(done.exchange(0), 100);
    }
}

TEST(Workers, TasksGiveAResultOrAFailure) {
    auto sum = WorkerTask<int>::Run([] { return 2 + 3; });
    auto broken = WorkerTask<int>::Run([]() -> int { throw std::runtime_error("no luck"); });
    LogCapture log;
    Workers::Post([] { throw std::runtime_error("unheard"); });
    Workers::JoinAll();
    ASSERT_TRUE(sum.IsDone() && !sum.HasFailed());
    EXPECT_EQ(sum.Take(), 5);
    EXPECT_TRUE(broken.HasFailed());
    EXPECT_EQ(broken.Failure(), "no luck");
    EXPECT_TRUE(log.Has(LogLevel::Error, "unheard"));
    EXPECT_FALSE(WorkerTask<int>().IsRunning() || WorkerTask<int>().IsDone());
}

}  // namespace tovrik
