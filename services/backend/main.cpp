// The local backend as a program: `backend [--port N] [--data FOLDER] [--url ADDRESS]`. It runs until it is asked to
// end, and takes steering files from its data folder, which only its owner can write to.
#include <charconv>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <memory>
#include <optional>
#include <poll.h>
#include <signal.h>
#include <string>
#include <string_view>
#include <sys/signalfd.h>

#include "services/backend/BackendServer.h"

namespace {

void Say(std::string_view line) {
    std::printf("%.*s\n", static_cast<int>(line.size()), line.data());
    std::fflush(stdout);
}

// Renamed once it was read, so that it counts once and its writer sees that.
void TakeSteeringFile(tovrik::BackendServer& backend, const std::filesystem::path& folder) {
    const std::filesystem::path file = folder / "steer.json";
    std::error_code error;
    if (!std::filesystem::exists(file, error)) return;
    std::ifstream stream(file);
    const std::string text{std::istreambuf_iterator<char>(stream), {}};
    std::filesystem::rename(file, folder / "steer.taken.json", error);
    if (error) return;
    try {
        backend.Steer(text);
        Say("Steering file taken");
    } catch (const std::exception& problem) { Say(std::string("Steering file refused: ") + problem.what()); }
}

// The game keeps an account for each backend, and an address is all it knows one by.
std::optional<int> PortOfLastTime(const std::filesystem::path& folder) {
    int port = 0;
    if (std::ifstream(folder / "port") >> port && port > 0 && port <= 65535) return port;
    return std::nullopt;
}

int Usage() {
    std::fputs("usage: backend [--port N] [--data FOLDER] [--url https://HOST]\n", stderr);
    return 2;
}

}  // namespace

int main(int argc, char** argv) {
    tovrik::BackendServer::Options options{.dataFolder = "backend-data", .log = Say};
    for (int i = 1; i < argc; i += 2) {
        const std::string_view name = argv[i];
        if (i + 1 == argc) return Usage();
        const std::string_view value = argv[i + 1];
        if (name == "--data" && !value.empty()) {
            options.dataFolder = value;
        } else if (name == "--url" && value.starts_with("http")) {
            options.publicUrl = value.substr(0, value.find_last_not_of('/') + 1);
        } else if (name == "--port") {
            const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), options.port);
            if (error != std::errc() || end != value.data() + value.size() || options.port < 0 || options.port > 65535)
                return Usage();
        } else {
            return Usage();
        }
    }

    // Before any thread starts, so that none of them takes the signal.
    sigset_t ending;
    sigemptyset(&ending);
    sigaddset(&ending, SIGINT);
    sigaddset(&ending, SIGTERM);
    sigprocmask(SIG_BLOCK, &ending, nullptr);
    pollfd signals{.fd = signalfd(-1, &ending, SFD_CLOEXEC), .events = POLLIN, .revents = 0};

    try {
        const std::filesystem::path folder = options.dataFolder;
        const bool isAnyPort = options.port == 0;
        if (isAnyPort) options.port = PortOfLastTime(folder).value_or(0);
        auto running = std::make_unique<tovrik::BackendServer>(options);
        bool hasStarted = running->Start();
        if (!hasStarted && isAnyPort) {
            options.port = 0;
            running.reset();
            running = std::make_unique<tovrik::BackendServer>(options);
            hasStarted = running->Start();
        }
        if (!hasStarted) {
            std::fputs("The port is taken\n", stderr);
            return 1;
        }
        tovrik::BackendServer& backend = *running;
        const std::string url = backend.Url();
        std::ofstream(folder / "port") << url.substr(url.rfind(':') + 1) << '\n';
        Say("Backend at " + backend.Url());
        while (poll(&signals, 1, 500) == 0) {
            TakeSteeringFile(backend, folder);
            backend.TakeOverUpload();
        }
        return 0;
    } catch (const std::exception& problem) {
        std::fprintf(stderr, "%s\n", problem.what());
        return 1;
    }
}
