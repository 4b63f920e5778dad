// Reaches a machine that has several addresses, of which some may lead nowhere.
#pragma once
#include <chrono>
#include <netdb.h>

namespace tovrik {

struct Dialled {
    int socket = -1;  // the caller's to close; below 0: none of them answers
    std::chrono::steady_clock::duration roundTrip{};
};

// The first to answer is taken. Each is tried as soon as the one before it has failed, or been silent for a second:
// that one may be far away, or a packet was lost, and it goes on being waited for.
Dialled Dial(const addrinfo* addresses);

}  // namespace tovrik
