#include "engine/base/Workers.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/base/Log.h"

namespace tovrik {

namespace {

void Perform(const std::function<void()>& work) {
    try {
        work();
    } catch (const std::exception& e) { Log::Error(std::string("[Workers] ") + e.what()); } catch (...) {
        Log::Error("[Workers] unknown exception");
    }
}

class Pool {
public:
    ~Pool() { Join(); }

    void Post(std::function<void()> work, bool isUrgent) {
        std::lock_guard lock(guard);
        queue.insert(isUrgent ? queue.begin() : queue.end(), std::move(work));
        if (threads.empty() && !isEnding) {
            // The main thread and the sound device need a core, and a phone's others are small.
            const unsigned count = std::clamp(std::thread::hardware_concurrency(), 2u, 5u) - 1;
            for (unsigned i = 0; i < count; ++i) threads.emplace_back([this] { Run(); });
        }
        changed.notify_one();
    }

    void Join() {
        std::unique_lock lock(guard);
        isEnding = true;
        changed.notify_all();
        lock.unlock();
        for (std::thread& thread : threads) thread.join();  // while ending, nobody else touches the list
        lock.lock();
        threads.clear();
        while (!queue.empty()) PerformNext(lock);  // posted from elsewhere after the last thread had left
        isEnding = false;
    }

private:
    void Run() {
        std::unique_lock lock(guard);
        while (true) {
            changed.wait(lock, [this] { return isEnding || !queue.empty(); });
            if (queue.empty()) return;
            PerformNext(lock);
        }
    }

    void PerformNext(std::unique_lock<std::mutex>& lock) {
        std::function<void()> work = std::move(queue.front());
        queue.pop_front();
        lock.unlock();
        Perform(work);
        work = nullptr;  // what it holds may be large, or post again when it goes
        lock.lock();
    }

    std::mutex guard;
    std::condition_variable changed;
    std::deque<std::function<void()>> queue;
    std::vector<std::thread> threads;
    bool isEnding = false;
};

Pool& ThePool() {
    static Pool pool;
    return pool;
}

}  // namespace

void Workers::Post(std::function<void()> work, bool isUrgent) { ThePool().Post(std::move(work), isUrgent); }
void Workers::JoinAll() { ThePool().Join(); }

}  // namespace tovrik
