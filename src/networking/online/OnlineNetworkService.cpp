#include "networking/online/OnlineNetworkService.h"

#include "backend/PlayerProgress.h"
#include "core/choices/AuraPreference.h"
#include "core/choices/CharacterPreference.h"
#include "core/switches/PlayerBan.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"

namespace tovrik {

void OnlineNetworkService::Created() { EnsureFreshRunner(); }

void OnlineNetworkService::Destroyed() { runner.reset(); }

void OnlineNetworkService::EnsureFreshRunner() {
    if (runner && !runnerConsumed) return;
    runnerConsumed = false;
    runner = std::make_shared<Runner>(relays);
}

void OnlineNetworkService::ChangeStatus(NetworkStatus next) {
    if (next == status) return;
    status = next;
    StatusChanged.Raise(next);
}

}  // namespace tovrik
