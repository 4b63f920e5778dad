/*
 * Looks up the installed network service; without one, callers get null after a logged error.
 */
#include "networking/NetworkService.h"

#include "engine/base/Log.h"

namespace tovrik {

INetworkService* NetworkServices::Current() {
    if (!installed)
        Log::Error("[NetworkServices] Aucune implementation reseau installee. Brancher OnlineNetworkService.");
    return installed;
}

}  // namespace tovrik
