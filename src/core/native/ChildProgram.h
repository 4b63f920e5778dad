// Runs another program and waits for its answer.
#pragma once
#include <string>
#include <vector>

namespace tovrik {

struct ProgramAnswer {
    int exitCode = 0;  // -1: ended by a signal
    std::string output;
};

// Without a shell: each argument reaches the program as it is. A name without a path is looked for where programs are.
// What it says on standard error is dropped. The input must be short: it is written before the program reads. Throws
// std::system_error when the program can't be started. Not for Windows.
ProgramAnswer RunProgram(const std::string& program, const std::vector<std::string>& arguments,
                         const std::string& input = "");

}  // namespace tovrik
