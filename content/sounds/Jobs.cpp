#include "Jobs.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <exception>
#include <thread>

namespace tovrik {

bool RunJobs(const std::vector<std::function<void()>>& jobs) {
    std::atomic<size_t> next = 0;
    std::atomic<bool> failed = false;
    std::vector<std::jthread> workers;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
        workers.emplace_back([&] {
            for (size_t job; (job = next++) < jobs.size();) try {
                    jobs[job]();
                } catch (const std::exception& error) {
                    std::fprintf(stderr, "%s\n", error.what());
                    failed = true;
                }
        });
    workers.clear();  // waits
    return !failed;
}

}  // namespace tovrik
