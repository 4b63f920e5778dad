// Layers by name: what a camera shows is chosen by them. Layer 0 is "Default", and always there.
#pragma once
#include <string>
#include <string_view>

namespace tovrik {

class Layers {
public:
    static constexpr int Most = 32;            // so that a set of layers is one 32-bit mask
    static int Define(std::string_view name);  // its number, the same when it is already known; -1 when all are taken
    static int Find(std::string_view name);    // -1 for an unknown one
    static void Reset();
};

}  // namespace tovrik
