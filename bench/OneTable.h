// What whole games of several processes share: the relay they meet at, and one region for all.
#pragma once
#include <string>
#include <unistd.h>

#include "core/Deployment.h"
#include "engine/base/Files.h"
#include "engine/web/Http.h"
#include "services/relay/Accounts.h"
#include "services/relay/RelayServer.h"

namespace tovrik {

// In a process of its own: a server that forks would lend its connections to the players for a moment. Leaves its port
// and certificate in the folder, and ends with the process that started it.
inline int ServeRooms(const Path& home, const std::string& accounts) {
    RelayServer relay({.rules = {.regions = {"eu"}, .check = AskBackend(accounts), .admitsStrangers = false}});
    Files::Replace(home / "relay.pem", relay.Certificate());
    Files::Replace(home / "port", std::to_string(relay.Port()));
    relay.Run([parent = getppid()] {
        Http::Deliver();
        return getppid() != parent;
    });
    return 0;
}

// After the launch. Players of several regions would hardly ever meet.
inline void PlayInOneRegion() {
    Deployment deployment = Deployment::Current();
    for (Deployment::Relay& relay : deployment.relays) relay.region = "eu";
    Deployment::SetForTests(std::move(deployment));
}

}  // namespace tovrik
