// Waits for something that may never come: until a condition holds, or a clock reaches a moment.
#pragma once
#include "engine/scene/World.h"

namespace tovrik {

// co_await UntilOr(world->realTime + 6, [this] { return HasAnswer(); }) tells whether the condition holds. It is asked
// at once, then once a frame.
template <class F> class UntilOr final : public Wait {
public:
    UntilOr(double moment, F condition, double World::* clock = &World::realTime)
        : moment(moment), condition(std::move(condition)), clock(clock) {}
    bool await_ready() { return IsOver(); }
    bool await_resume() const noexcept { return holds; }

private:
    bool IsOver() override {
        holds = condition();
        return holds || world->*clock >= moment;
    }
    double moment;
    F condition;
    double World::* clock;
    bool holds = false;
};

inline auto WaitUntilRealtime(double moment) {
    return UntilOr(moment, [] { return false; });
}

}  // namespace tovrik
