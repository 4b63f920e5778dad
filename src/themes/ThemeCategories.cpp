#include "themes/ThemeCategories.h"

#include <algorithm>
#include <tuple>

#include "backend/TovrikBackend.h"
#include "engine/base/Text.h"
#include "engine/device/AppPlatform.h"
#include "engine/scene/World.h"
#include "localization/Localized.h"
#include "themes/VoicyLibrary.h"

namespace tovrik {

bool ThemeCategory::ShownHere() const {
    if (platform == CategoryPlatform::All) return true;
    return (platform == CategoryPlatform::Mobile) == AppPlatform::IsMobile;
}

std::vector<std::string> ThemeCategory::ShownIds() const {
    std::vector<std::string> shown = ids;
    if (!VoicyFeature::Enabled()) std::erase_if(shown, VoicyLibrary::IsPackId);
    return shown;
}

std::string ThemeCategory::DisplayName() const {
    if (const Locale* locale = Localized::Current()) {
        const std::string& code = locale->code;
        if (const auto exact = names.find(code); exact != names.end()) return exact->second;
        if (const std::size_t hyphen = code.find('-'); hyphen != std::string::npos && hyphen > 0) {
            if (const auto plain = names.find(code.substr(0, hyphen)); plain != names.end()) return plain->second;
        }
    }
    return defaultName.empty() ? slug : defaultName;
}

std::string ThemeCategory::AdminLabel() const {
    if (platform == CategoryPlatform::All) return DisplayName();
    return DisplayName() + " [" + (platform == CategoryPlatform::Pc ? "PC" : "Mobile") + "]";
}

void ThemeCategories::Refresh(bool force) {
    if (isLoading || (!force && loadedAt.IsWithin(StaleSeconds))) return;
    const auto backend = TovrikBackend::Instance();
    if (!backend) return;
    isLoading = true;
    backend->FetchThemeCategories([](std::optional<std::vector<ThemeCategory>> answer) {
        isLoading = false;
        if (!answer) return;
        std::ranges::stable_sort(*answer, {}, [](const ThemeCategory& c) { return std::tuple(c.sortOrder, c.id); });
        Simulate(*std::move(answer));
    });
}

std::vector<ThemeCategory> ThemeCategories::ShownHere() {
    std::vector<ThemeCategory> shown;
    std::ranges::copy_if(all, std::back_inserter(shown), &ThemeCategory::ShownHere);
    return shown;
}

const ThemeCategory* ThemeCategories::Find(int id) {
    const auto found = std::ranges::find(all, id, &ThemeCategory::id);
    return found == all.end() ? nullptr : &*found;
}

const ThemeCategory* ThemeCategories::FindBySlug(std::string_view slug) {
    const auto found = slug.empty() ? all.end() : std::ranges::find(all, slug, &ThemeCategory::slug);
    return found == all.end() ? nullptr : &*found;
}

bool ThemeCategories::IsPinnedIn(int categoryId, const std::string& itemId) {
    const ThemeCategory* category = Find(categoryId);
    return category && std::ranges::find(category->ids, itemId) != category->ids.end();
}

void ThemeCategories::SetPinnedLocally(int categoryId, const std::string& itemId, bool pinned) {
    const auto category = std::ranges::find(all, categoryId, &ThemeCategory::id);
    if (category == all.end() || itemId.empty()) return;
    std::erase(category->ids, itemId);
    if (pinned) category->ids.insert(category->ids.begin(), itemId);
    Changed.Raise();
}

void ThemeCategories::Simulate(std::vector<ThemeCategory> categories) {
    all = std::move(categories);
    loadedAt = Moment::Now();
    Changed.Raise();
}

CategoryPlatform ThemeCategories::ParsePlatform(std::string_view raw) {
    const std::string text = ToLower(Trim(raw));
    return text == "pc" ? CategoryPlatform::Pc : text == "mobile" ? CategoryPlatform::Mobile : CategoryPlatform::All;
}

void ThemeCategories::ResetState() {
    all.clear();
    isLoading = false;
    loadedAt = {};
    Changed.Clear();
}

}  // namespace tovrik
