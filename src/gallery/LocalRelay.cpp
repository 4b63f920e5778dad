#include "gallery/LocalRelay.h"

#include <chrono>
#include <csignal>
#include <filesystem>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "core/Deployment.h"
#include "engine/base/Files.h"

namespace tovrik {

namespace {

class LocalRelay {
public:
    static constexpr std::uint16_t Port = 9321;
    static Path Certificate() { return std::filesystem::temp_directory_path() / "tovrik-gallery-relay.pem"; }

    LocalRelay() {
        std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("relay");
        std::string port = std::to_string(Port), certificate = Certificate();
        char portOption[] = "--port", trustOption[] = "--trust";
        char* arguments[] = {program.data(), portOption, port.data(), trustOption, certificate.data(), nullptr};
        const auto before = LastWritten();
        if (posix_spawn(&process, program.c_str(), nullptr, nullptr, arguments, environ) != 0) process = 0;
        // It writes the certificate once it listens, and ends at once where another one does.
        while (process > 0 && LastWritten() == before) {
            if (waitpid(process, nullptr, WNOHANG) == process) process = 0;
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    }
    ~LocalRelay() {
        if (process <= 0) return;
        kill(process, SIGTERM);
        waitpid(process, nullptr, 0);
    }
    LocalRelay(const LocalRelay&) = delete;
    LocalRelay& operator=(const LocalRelay&) = delete;

private:
    static std::filesystem::file_time_type LastWritten() {
        std::error_code isMissing;
        return std::filesystem::last_write_time(Certificate(), isMissing);
    }
    pid_t process = 0;
};

}  // namespace

void UseLocalRelay() {
    Deployment deployment = Deployment::Current();
    if (!deployment.relays.empty()) return;
    static const LocalRelay relay;
    deployment.relays = {{.region = "", .host = "127.0.0.1", .port = LocalRelay::Port}};
    deployment.relayAuthorities = Files::ReadText(LocalRelay::Certificate()).value_or("");
    Deployment::SetForTests(std::move(deployment));
}

}  // namespace tovrik
