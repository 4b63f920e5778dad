#pragma once

#include <functional>
#include <vector>

namespace tovrik {

// Runs all jobs on all processors. Failures are printed, the other jobs go on; returns whether none failed.
bool RunJobs(const std::vector<std::function<void()>>& jobs);

}  // namespace tovrik
