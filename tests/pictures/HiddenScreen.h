// A screen that nobody sees, for as long as it lives: an Xvfb of its own.
#pragma once
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <string>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace tovrik {

class HiddenScreen {
public:
    HiddenScreen() {
        int ends[2] = {-1, -1};
        if (pipe(ends) != 0) return;
        server = fork();
        if (server == 0) {
            // Should the tests crash, nothing must be left that holds their output open.
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            const int nowhere = open("/dev/null", O_RDWR);
            for (const int standard : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) dup2(nowhere, standard);
            const std::string reply = std::to_string(ends[1]);  // it chooses a free number and writes it there
            execlp("Xvfb", "Xvfb", "-displayfd", reply.c_str(), "-screen", "0", "1280x720x24", "-noreset", "-nolisten",
                   "tcp", nullptr);
            _exit(127);
        }
        close(ends[1]);
        std::string number;
        for (char c = 0; read(ends[0], &c, 1) == 1 && c != '\n';) number += c;
        close(ends[0]);
        if (!number.empty()) setenv("DISPLAY", (":" + number).c_str(), 1);
    }
    ~HiddenScreen() {
        if (server <= 0) return;
        kill(server, SIGTERM);
        waitpid(server, nullptr, 0);
    }
    HiddenScreen(const HiddenScreen&) = delete;
    HiddenScreen& operator=(const HiddenScreen&) = delete;

private:
    pid_t server = -1;
};

}  // namespace tovrik
