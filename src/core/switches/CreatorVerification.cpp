#include "core/switches/CreatorVerification.h"

#include "backend/TovrikBackend.h"
#include "engine/base/Numbers.h"

namespace tovrik {

void CreatorVerification::Refresh(bool force) {
    if (isLoading || (!force && loadedAt.IsWithin(StaleSeconds))) return;
    if (const Ref<TovrikBackend> backend = TovrikBackend::Instance()) {
        isLoading = true;
        backend->FetchVerifiedCreators(Receive);
    }
}

void CreatorVerification::Receive(const std::optional<std::vector<std::string>>& ids) {
    isLoading = false;
    if (!ids) return;
    verified.clear();
    for (const std::string& text : *ids) {
        if (const auto id = ParseUInt64(text); id && *id != 0) verified.insert(*id);
    }
    loadedAt = Moment::Now();
    Changed.Raise();
}

void CreatorVerification::Forget() {
    verified.clear();
    loadedAt = {};
    Changed.Raise();
}

void CreatorVerification::ResetState() {
    verified.clear();
    isLoading = false;
    loadedAt = {};
    Changed.Clear();
}

}  // namespace tovrik
