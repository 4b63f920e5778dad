// The thread on which HTTP exchanges run, and the only place that knows libcurl beside the addresses. Http hands
// requests over and collects their outcomes.
#pragma once
#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/web/Http.h"

namespace tovrik {

// Shared between the thread and whoever holds the exchange.
struct TransferState {
    std::atomic<float> progress = 0;
    std::atomic<bool> isAborted = false;
};

struct ArrivedOutcome {
    std::uint64_t number;
    HttpOutcome outcome;
};

class Transfers {
public:
    Transfers();
    ~Transfers();  // aborts what runs; its outcomes are dropped
    void Start(std::uint64_t number, HttpRequest request, std::shared_ptr<TransferState> state);
    void Wake();                                // after an abort
    std::vector<ArrivedOutcome> TakeArrived();  // in order of arrival

private:
    struct Impl;
    std::unique_ptr<Impl> impl;
};

}  // namespace tovrik
