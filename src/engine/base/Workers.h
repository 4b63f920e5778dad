// Work off the main thread: start it, poll it each frame, take its result. What a task reads is shared and immutable,
// or guarded. All workers are joined at the end of the program.
#pragma once
#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <utility>

namespace tovrik {

class Workers {
public:
    // An exception in it is logged. Urgent work comes before all that waits.
    static void Post(std::function<void()> work, bool isUrgent = false);
    // From the main thread: finishes all that is queued, then ends the threads. Post starts them anew.
    static void JoinAll();
};

template <class T> class WorkerTask {
public:
    WorkerTask() = default;
    template <class F> static WorkerTask Run(F work, bool isUrgent = false) {
        WorkerTask task;
        task.state = std::make_shared<State>();
        Workers::Post(
            [state = task.state, work = std::move(work)]() mutable {
                try {
                    state->value.emplace(work());
                } catch (const std::exception& e) { state->failure = e.what(); } catch (...) {
                    state->failure = "unknown exception";
                }
                state->isDone.store(true, std::memory_order_release);
            },
            isUrgent);
        return task;
    }

    bool IsRunning() const { return state && !IsDone(); }
    bool IsDone() const { return state && state->isDone.load(std::memory_order_acquire); }
    bool HasFailed() const { return IsDone() && !state->value; }
    const std::string& Failure() const { return state->failure; }
    // Once, when done and not failed.
    T Take() { return std::move(*state->value); }  // NOLINT(bugprone-unchecked-optional-access)

private:
    struct State {
        std::optional<T> value;
        std::string failure;
        std::atomic<bool> isDone = false;
    };
    std::shared_ptr<State> state;
};

}  // namespace tovrik
