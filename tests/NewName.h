// Names that this process has not used yet, for what is remembered until it ends: tests may run more than once in it.
#pragma once
#include <string>

namespace tovrik {

inline std::string NewName(const std::string& start) {
    static int count = 0;
    return start + std::to_string(++count);
}

}  // namespace tovrik
