#ifndef _WIN32
#include "core/native/ChildProgram.h"

#include <array>
#include <cerrno>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <system_error>
#include <unistd.h>
#include <utility>

extern char** environ;

namespace tovrik {

namespace {

void Check(int error, const char* what) {
    if (error != 0) throw std::system_error(error, std::generic_category(), what);
}

class Pipe {
public:
    Pipe() {
        Check(pipe(ends.data()) == 0 ? 0 : errno, "pipe");
        for (const int end : ends) fcntl(end, F_SETFD, FD_CLOEXEC);
    }
    ~Pipe() {
        Close(0);
        Close(1);
    }
    Pipe(const Pipe&) = delete;
    int ReadEnd() const { return ends[0]; }
    int WriteEnd() const { return ends[1]; }
    void Close(std::size_t end) {
        if (const int open = std::exchange(ends[end], -1); open >= 0) close(open);
    }

private:
    std::array<int, 2> ends{};
};

// All of it fits in the pipe, or nothing is started: a reader that ends early can't hurt the game that way.
void Fill(const Pipe& pipe, const std::string& input) {
    fcntl(pipe.WriteEnd(), F_SETFL, O_NONBLOCK);
    const ssize_t written = input.empty() ? 0 : write(pipe.WriteEnd(), input.data(), input.size());
    Check(written == static_cast<ssize_t>(input.size()) ? 0 : EMSGSIZE, "input");
}

pid_t Start(const std::string& program, const std::vector<std::string>& arguments, int input, int output) {
    std::vector<std::string> copies = {program};
    copies.insert(copies.end(), arguments.begin(), arguments.end());
    std::vector<char*> pointers;
    pointers.reserve(copies.size() + 1);
    for (std::string& copy : copies) pointers.push_back(copy.data());
    pointers.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, input, STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&files, output, STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t child = 0;
    const int error = posix_spawnp(&child, program.c_str(), &files, nullptr, pointers.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    Check(error, program.c_str());
    return child;
}

}  // namespace

ProgramAnswer RunProgram(const std::string& program, const std::vector<std::string>& arguments,
                         const std::string& input) {
    Pipe toProgram, fromProgram;
    Fill(toProgram, input);
    toProgram.Close(1);
    const pid_t child = Start(program, arguments, toProgram.ReadEnd(), fromProgram.WriteEnd());
    fromProgram.Close(1);

    ProgramAnswer answer;
    std::array<char, 4'096> part{};
    for (ssize_t count = 0; (count = read(fromProgram.ReadEnd(), part.data(), part.size())) != 0;) {
        if (count > 0)
            answer.output.append(part.data(), static_cast<std::size_t>(count));
        else if (errno != EINTR)
            break;
    }
    int status = 0;
    while (waitpid(child, &status, 0) < 0 && errno == EINTR) {}
    answer.exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    return answer;
}

}  // namespace tovrik
#endif
