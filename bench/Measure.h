// Runs `work` once a round and reports the allocations of one round beside its time.
#pragma once
#include <benchmark/benchmark.h>
#include <cstdint>

namespace tovrik {

std::int64_t AllocationsSoFar();
double ThreadSeconds();  // that this thread has worked, waits left out

template <class Work> void Measure(benchmark::State& state, Work work) {
    work();  // buffers that stay are made here
    const std::int64_t before = AllocationsSoFar();
    for (auto _ : state) work();
    state.counters["allocations"] = double(AllocationsSoFar() - before) / double(state.iterations());
}

}  // namespace tovrik
