// A frame of the world, beside the least it would take: calling so many functions and resuming so many coroutines.
#include <benchmark/benchmark.h>
#include <coroutine>
#include <malloc.h>
#include <memory>

#include "Measure.h"
#include "engine/scene/Objects.h"
#include "engine/scene/Transform.h"
#include "engine/scene/Tween.h"

namespace tovrik {
namespace {

constexpr int Components = 10'000, Waiting = 1'000;

struct Moving {
    virtual ~Moving() = default;
    virtual void Move(double delta) { x += delta; }
    double x = 0;
};

struct Ticket {  // the smallest coroutine that can be resumed
    struct promise_type {
        Ticket get_return_object() { return {std::coroutine_handle<promise_type>::from_promise(*this)}; }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() {}
    };
    std::coroutine_handle<promise_type> handle;
};
Ticket WaitForever() {
    while (true) co_await std::suspend_always();
}

void FrameFloor(benchmark::State& state) {
    std::vector<std::unique_ptr<Moving>> all;
    for (int i = 0; i < Components; ++i) all.push_back(std::make_unique<Moving>());
    std::vector<Ticket> waiting;
    for (int i = 0; i < Waiting; ++i) waiting.push_back(WaitForever());
    Measure(state, [&] {
        for (auto& m : all) m->Move(0.016);
        for (auto& t : waiting) t.handle.resume();
        for (auto& m : all) benchmark::DoNotOptimize(m->x);
    });
    for (auto& t : waiting) t.handle.destroy();
}
BENCHMARK(FrameFloor)->Unit(benchmark::kMicrosecond);

struct Mover : Component {
    double x = 0;
    void Frame() override { x += world->delta; }
    Routine<> Blink() {
        while (true) co_await NextFrame();
    }
    Routine<> Short() { co_await NextFrame(); }
};

// 10,000 components, 1,000 of them with a routine that goes on every frame: at most 250 microseconds.
void FrameOfTheWorld(benchmark::State& state) {
    World w;
    for (int i = 0; i < Components; ++i) {
        auto* mover = w.scene->AddChild("row")->Add<Mover>();
        if (i % (Components / Waiting) == 0) mover->Start(mover->Blink());
    }
    Measure(state, [&] {
        w.Update(0.016);
        w.EndFrame();
    });
}
BENCHMARK(FrameOfTheWorld)->Unit(benchmark::kMicrosecond);

// Memory must not grow, however many routines come and go.
void RoutineStartsAndEnds(benchmark::State& state) {
    World w;
    auto* mover = w.scene->AddChild("row")->Add<Mover>();
    auto round = [&] {
        mover->Start(mover->Short());
        w.Update(0.016);
        w.EndFrame();
    };
    for (int i = 0; i < 100; ++i) round();
    const std::size_t before = mallinfo2().uordblks;
    Measure(state, round);
    state.counters["bytes grown"] = static_cast<double>(mallinfo2().uordblks) - static_cast<double>(before);
}
BENCHMARK(RoutineStartsAndEnds);

void HundredTweens(benchmark::State& state) {
    World w;
    for (int i = 0; i < 100; ++i)
        ScaleTo(w.scene->AddChild("node"), 2, {.seconds = 1, .loops = Endless, .loop = Loop::Yoyo});
    Measure(state, [&] {
        w.Update(0.016);
        w.EndFrame();
    });
}
BENCHMARK(HundredTweens)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tovrik
