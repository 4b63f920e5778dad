// The categories of the pack browser, as the backend last told them: the last good answer is kept.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/Moment.h"
#include "engine/scene/Event.h"

namespace tovrik {

enum class CategoryPlatform : std::uint8_t { All = 0, Pc = 1, Mobile = 2 };

struct ThemeCategory {
    int id = 0;
    std::string slug;         // stable short name, such as "halloween"
    std::string defaultName;  // when no translation applies
    CategoryPlatform platform = CategoryPlatform::All;
    int sortOrder = 0;
    std::vector<std::string> ids;              // workshop ids of the pinned packs, front first
    std::map<std::string, std::string> names;  // by language code

    bool ShownHere() const;
    std::vector<std::string> ShownIds() const;  // without those of the outside sound service while that is closed
    std::string DisplayName() const;            // in the player's language
    std::string AdminLabel() const;             // with the platform it is limited to
};

class ThemeCategories {
public:
    static constexpr double StaleSeconds = 60;

    static inline Event<> Changed;
    static const std::vector<ThemeCategory>& All() { return all; }
    static bool Loaded() { return loadedAt.HasBeen(); }
    static void Refresh(bool force = false);  // nothing while an answer is awaited, or while the last one is fresh
    static std::vector<ThemeCategory> ShownHere();
    static const ThemeCategory* Find(int id);
    static const ThemeCategory* FindBySlug(std::string_view slug);
    static bool IsPinnedIn(int categoryId, const std::string& itemId);
    static void SetPinnedLocally(int categoryId, const std::string& itemId, bool pinned);  // until the next answer
    static void Simulate(std::vector<ThemeCategory> categories);
    static CategoryPlatform ParsePlatform(std::string_view raw);
    static void ResetState();

private:
    static inline std::vector<ThemeCategory> all;
    static inline bool isLoading = false;
    static inline Moment loadedAt;
};

}  // namespace tovrik
