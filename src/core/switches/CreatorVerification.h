// The creators whom the backend has verified: they carry a badge in the theme browser.
#pragma once
#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/Moment.h"
#include "engine/scene/Event.h"

namespace tovrik {

class CreatorVerification {
public:
    static constexpr double StaleSeconds = 300;

    static bool IsVerified(std::uint64_t platformId) { return verified.contains(platformId); }
    static bool Loaded() { return loadedAt.HasBeen(); }
    static inline Event<> Changed;

    static void Refresh(bool force = false);  // asks the backend, unless the list is fresh or on its way
    static void Forget();
    static void ResetState();

private:
    static void Receive(const std::optional<std::vector<std::string>>& ids);
    static inline std::set<std::uint64_t> verified;
    static inline bool isLoading = false;
    static inline Moment loadedAt;
};

}  // namespace tovrik
