// What the players and the makers think of published packs, as the backend last told it: the last good answer is kept.
// Packs go by their workshop id.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "core/Moment.h"
#include "engine/scene/Event.h"

namespace tovrik {

struct WorkshopEntry;

class ThemeStats {
public:
    struct Entry {
        int likes = 0, reports = 0;
        bool pinned = false;
        bool hidden = false;  // on every platform
        bool hiddenMobile = false;
    };
    static constexpr double StaleSeconds = 30;

    static inline Event<> Changed;
    static bool Loaded() { return loadedAt.HasBeen(); }
    static void Refresh(bool force = false);  // nothing while an answer is awaited, or while the last one is fresh

    static Entry For(const std::string& itemId);  // of an unknown pack: nothing said
    static bool IsPinned(const std::string& itemId) { return For(itemId).pinned; }
    static bool IsHidden(const std::string& itemId);  // in this build
    static bool IsHiddenEverywhere(const std::string& itemId) { return For(itemId).hidden; }
    static bool IsHiddenOnMobile(const std::string& itemId) { return For(itemId).hiddenMobile; }
    static std::int32_t HiddenSignature() { return hiddenSignature; }  // another one: other packs are hidden here

    static float Popularity(std::uint64_t subscriptions, const std::string& itemId);
    static void SortPopular(std::vector<WorkshopEntry>& entries);  // pinned ones first

    // Until the next answer
    static void SetPinnedLocally(const std::string& itemId, bool pinned);
    static void SetHiddenLocally(const std::string& itemId, bool hidden, bool hiddenMobile);
    static void ResetState();  // first phase of the launch

private:
    static void StampHidden();
    static inline std::map<std::string, Entry> byItem;
    static inline bool isLoading = false;
    static inline Moment loadedAt;
    static inline std::int32_t hiddenSignature = 0;
};

}  // namespace tovrik
