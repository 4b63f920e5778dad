#include "themes/ThemeStats.h"

#include <algorithm>
#include <cmath>

#include "backend/TovrikBackend.h"
#include "engine/base/Hash.h"
#include "engine/device/AppPlatform.h"
#include "networking/WorkshopService.h"

namespace tovrik {

void ThemeStats::Refresh(bool force) {
    if (isLoading || (!force && loadedAt.IsWithin(StaleSeconds))) return;
    const auto backend = TovrikBackend::Instance();
    if (!backend) return;
    isLoading = true;
    backend->FetchThemeStats([](const std::optional<std::vector<ThemeStatRow>>& rows) {
        isLoading = false;
        if (!rows) return;
        byItem.clear();
        for (const ThemeStatRow& row : *rows) {
            if (row.id.empty()) continue;
            byItem[row.id] = {.likes = std::max(0, row.likes),
                              .reports = std::max(0, row.reports),
                              .pinned = row.pinned != 0,
                              .hidden = row.hidden != 0,
                              .hiddenMobile = row.hiddenMobile != 0};
        }
        loadedAt = Moment::Now();
        StampHidden();
        Changed.Raise();
    });
}

ThemeStats::Entry ThemeStats::For(const std::string& itemId) {
    const auto found = byItem.find(itemId);
    return found == byItem.end() ? Entry{} : found->second;
}

bool ThemeStats::IsHidden(const std::string& itemId) {
    const Entry entry = For(itemId);
    return entry.hidden || (AppPlatform::IsMobile && entry.hiddenMobile);
}

float ThemeStats::Popularity(std::uint64_t subscriptions, const std::string& itemId) {
    const Entry entry = For(itemId);
    const float audience = std::log10(static_cast<float>(subscriptions) + 2.0f);
    const float likes = static_cast<float>(entry.likes), reports = static_cast<float>(entry.reports);
    return audience * ((likes + 1.0f) / (likes + reports + 2.0f) + 0.5f);
}

void ThemeStats::SortPopular(std::vector<WorkshopEntry>& entries) {
    struct Ranked {
        bool isPinned;
        float popularity;
        WorkshopEntry entry;
    };
    std::vector<Ranked> ranked;
    ranked.reserve(entries.size());
    for (WorkshopEntry& entry : entries) {
        const bool isPinned = IsPinned(entry.id);
        const float popularity = Popularity(entry.subscriptions, entry.id);
        ranked.push_back({isPinned, popularity, std::move(entry)});
    }
    std::ranges::stable_sort(ranked, [](const Ranked& a, const Ranked& b) {
        return a.isPinned != b.isPinned ? a.isPinned : a.popularity > b.popularity;
    });
    std::ranges::transform(ranked, entries.begin(), [](Ranked& r) { return std::move(r.entry); });
}

void ThemeStats::SetPinnedLocally(const std::string& itemId, bool pinned) {
    if (itemId.empty()) return;
    byItem[itemId].pinned = pinned;
    Changed.Raise();
}

void ThemeStats::SetHiddenLocally(const std::string& itemId, bool hidden, bool hiddenMobile) {
    if (itemId.empty()) return;
    Entry& entry = byItem[itemId];
    entry.hidden = hidden;
    entry.hiddenMobile = hiddenMobile;
    StampHidden();
    Changed.Raise();
}

void ThemeStats::StampHidden() {
    std::uint32_t sum = 17;
    for (const auto& [id, entry] : byItem) {
        if (IsHidden(id)) sum += Fnv1a(id);
    }
    hiddenSignature = static_cast<std::int32_t>(sum);
}

void ThemeStats::ResetState() {
    byItem.clear();
    isLoading = false;
    loadedAt = {};
    hiddenSignature = 0;
    Changed.Clear();
}

}  // namespace tovrik
