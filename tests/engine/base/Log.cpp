#include "engine/base/Log.h"

#include <gtest/gtest.h>

namespace tovrik {

TEST(Log, OneLineAnEntry) {
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    Log::Info("[Room] Zoé\nerror: \x1B[2J");
    Log::Error("lost");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "[Room] Zoé error:  [2J\n");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "error: lost\n");
}

TEST(Log, TheInnermostCaptureHears) {
    LogCapture outer;
    Log::Info("a");
    {
        LogCapture inner;
        Log::Warning("b");
        EXPECT_TRUE(inner.Has(LogLevel::Warning, "b") && !inner.Has("a"));
    }
    Log::Error("c");
    EXPECT_EQ(outer.Entries().size(), 2u);
    EXPECT_FALSE(outer.Has(LogLevel::Info, "c"));
}

}  // namespace tovrik
