// Names that this process has not used yet, for what is remembered until it ends: tests may run more than once in it.
#pragma once
#include <filesystem>
#include <string>
#include <unistd.h>

namespace tovrik {

inline std::string NewName(const std::string& start) {
    static int count = 0;
    return start + std::to_string(++count);
}

// Tests that run beside this one, in processes of their own, have others.
inline std::filesystem::path NewFolder(const std::string& start) {
    return std::filesystem::temp_directory_path() / (NewName(start + "-") + "-" + std::to_string(getpid()));
}

}  // namespace tovrik
