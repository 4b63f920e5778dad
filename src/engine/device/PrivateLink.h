// Leads the player's browser to an address that holds a key. Everybody on a machine can read what its programs were
// started with: there, they only see a page of this machine, which leads nobody but the player to that address.
#pragma once
#include <string>
#include <thread>

namespace tovrik {

class PrivateLink {
public:
    explicit PrivateLink(const std::string& target);  // a web address; no character of it may end a line
    ~PrivateLink();                                   // the page is gone
    PrivateLink(const PrivateLink&) = delete;
    PrivateLink& operator=(const PrivateLink&) = delete;

    const std::string& Address() const { return address; }  // of the page; empty: there is none

private:
    void Serve(const std::string& answer) const;

    int listener = -1;
    std::string address;
    std::thread thread;
};

}  // namespace tovrik
