// What every fuzzer shares. One source is one door: it defines Try, which the fuzzing engine calls with ever new
// inputs. A crash, a finding of the sanitizers and a demand that isn't met all end the run and leave the input in a
// file.
#pragma once
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <span>
#include <string_view>

#include "engine/base/Log.h"

namespace tovrik {

void Try(std::span<const std::uint8_t> input);

inline std::string_view AsText(std::span<const std::uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

inline void Demand(bool isKept, const char* what) {
    if (isKept) return;
    std::fprintf(stderr, "Not so: %s\n", what);
    std::abort();
}

}  // namespace tovrik

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    const tovrik::LogCapture quiet;
    tovrik::Try({bytes, size});
    return 0;
}
