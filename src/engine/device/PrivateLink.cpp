#include "engine/device/PrivateLink.h"

#include <arpa/inet.h>
#include <cerrno>
#include <fstream>
#include <sstream>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/base/Format.h"

namespace tovrik {

namespace {

using NameOf = int (*)(int, sockaddr*, socklen_t*);

sockaddr_in EndOf(int socket, NameOf end) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    end(socket, reinterpret_cast<sockaddr*>(&address), &size);
    return address;
}

// Whether a program of this very user is at the other end. The system lists every connection with its owner: the ends
// as "0100007F:1F90", then four other columns, then the user. One made for IPv6, too, has its IPv4 address at the end.
bool IsOwn(int caller) {
    const auto listed = [](const sockaddr_in& end) {
        return Format("{0:X8}:{1:X4}", end.sin_addr.s_addr, ntohs(end.sin_port));
    };
    const std::string theirs = listed(EndOf(caller, getpeername)), ours = listed(EndOf(caller, getsockname));
    for (const char* list : {"/proc/net/tcp", "/proc/net/tcp6"}) {
        std::ifstream connections(list);
        for (std::string line; std::getline(connections, line);) {
            std::istringstream columns(line);
            std::string number, from, to, other;
            uid_t user = 0;
            columns >> number >> from >> to >> other >> other >> other >> other >> user;
            if (columns && from.ends_with(theirs) && to.ends_with(ours)) return user == getuid();
        }
    }
    return false;
}

// A connection that is closed before its question was read loses the answer, too.
void AwaitQuestion(int caller) {
    const timeval patience{.tv_sec = 1};  // browsers open connections that they may never use
    setsockopt(caller, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    std::string question;
    char part[4096];
    while (question.size() < 100'000 && question.find("\r\n\r\n") == question.npos) {
        const ssize_t count = recv(caller, part, sizeof part, 0);
        if (count <= 0) return;
        question.append(part, std::size_t(count));
    }
}

}  // namespace

PrivateLink::PrivateLink(const std::string& target) {
    listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in local{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    if (bind(listener, reinterpret_cast<const sockaddr*>(&local), sizeof local) != 0 || listen(listener, 16) != 0)
        return;
    address = Format("http://127.0.0.1:{0}/", ntohs(EndOf(listener, getsockname).sin_port));
    thread = std::thread(&PrivateLink::Serve, this,
                         "HTTP/1.1 302 Found\r\nLocation: " + target +
                             "\r\nCache-Control: no-store\r\nReferrer-Policy: no-referrer\r\nContent-Length: 0\r\n"
                             "Connection: close\r\n\r\n");
}

PrivateLink::~PrivateLink() {
    if (listener < 0) return;
    shutdown(listener, SHUT_RDWR);  // wakes who waits there
    if (thread.joinable()) thread.join();
    close(listener);
}

void PrivateLink::Serve(const std::string& answer) const {
    while (true) {
        const int caller = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
        if (caller < 0 && (errno == EINTR || errno == ECONNABORTED)) continue;
        if (caller < 0) return;
        if (IsOwn(caller)) {
            AwaitQuestion(caller);
            send(caller, answer.data(), answer.size(), MSG_NOSIGNAL);
        }
        close(caller);
    }
}

}  // namespace tovrik
