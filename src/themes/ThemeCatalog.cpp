#include "themes/ThemeCatalog.h"

#include <algorithm>
#include <optional>
#include <set>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "themes/FolderThemeSource.h"

namespace tovrik {

namespace {

std::vector<std::shared_ptr<IThemeSource>> sources;
std::optional<std::vector<SoundThemeRef>> cache;
std::vector<SoundThemeRef> hidden;  // behind one with the same id
std::map<std::string, std::string> preferred;
bool isStale = false;  // the old packs stay until the new ones are read, and with them the pictures that both have

// Those of the game itself are never hidden.
void ShowPreferred(SoundThemeRef& listed) {
    const auto item = preferred.find(listed->Id());
    if (item == preferred.end() || !listed->IsExternal() || listed->WorkshopId() == item->second) return;
    const auto wanted = std::ranges::find_if(hidden, [&](const SoundThemeRef& other) {
        return other->Id() == listed->Id() && other->WorkshopId() == item->second;
    });
    if (wanted != hidden.end()) std::swap(listed, *wanted);
}

std::string BuildMixName(const std::vector<SoundThemeRef>& themes) {
    std::vector<std::string> names;
    for (std::size_t i = 0; i < std::min<std::size_t>(themes.size(), 3); ++i) {
        names.push_back(themes[i]->FallbackDisplayName());
    }
    const std::string first = Join(names, ", ");
    return themes.size() > 3 ? Format("{0} +{1}", first, themes.size() - 3) : first;
}

}  // namespace

void ThemeCatalog::AddSource(std::shared_ptr<IThemeSource> source) {
    if (!source || std::ranges::find(sources, source) != sources.end()) return;
    sources.push_back(std::move(source));
    Invalidate();
}

void ThemeCatalog::Invalidate() { isStale = true; }

const std::vector<SoundThemeRef>& ThemeCatalog::Themes() {
    if (cache && !isStale) return *cache;
    if (sources.empty()) {  // in this order: the first pack of an id wins
        sources.push_back(std::make_shared<BuiltInThemeSource>(BuiltInFolder));
        sources.push_back(std::make_shared<WorkshopThemeSource>());
        sources.push_back(std::make_shared<FolderThemeSource>(UserThemesFolder().string()));
    }
    std::vector<SoundThemeRef> merged;
    std::set<std::string> ids;
    hidden.clear();
    for (const auto& source : std::vector(sources)) {
        for (const SoundThemeRef& theme : source->Load()) {
            if (theme && theme->Count() > 0) (ids.insert(theme->Id()).second ? merged : hidden).push_back(theme);
        }
    }
    std::ranges::for_each(merged, &ShowPreferred);
    std::ranges::sort(merged, OrdinalLess{}, [](const auto& theme) -> const std::string& { return theme->Id(); });
    cache = std::move(merged);
    isStale = false;
    return *cache;
}

std::vector<SoundThemeRef> ThemeCatalog::AvailableAtLaunch() {
    std::vector<SoundThemeRef> themes;
    std::ranges::copy_if(Themes(), std::back_inserter(themes),
                         [](const auto& theme) { return theme->AvailableAtLaunch(); });
    return themes;
}

SoundThemeRef ThemeCatalog::Find(const std::string& themeId) {
    if (themeId.empty()) return nullptr;
    const auto& themes = Themes();
    const auto found = std::ranges::find_if(themes, [&](const auto& theme) { return theme->Id() == themeId; });
    return found == themes.end() ? nullptr : *found;
}

void ThemeCatalog::Prefer(std::map<std::string, std::string> itemIds) {
    preferred = std::move(itemIds);
    if (cache) std::ranges::for_each(*cache, &ShowPreferred);
}

Path ThemeCatalog::UserThemesFolder() { return Files::DataFolder() / "Themes"; }

bool ThemeCatalog::IsUserCreated(const SoundThemeRef& theme) {
    if (!theme || theme->SourceFolder().empty()) return false;
    std::error_code failure;
    const Path folder = std::filesystem::weakly_canonical(theme->SourceFolder(), failure);
    const Path own = failure ? Path() : std::filesystem::weakly_canonical(UserThemesFolder(), failure);
    if (failure) {
        Log::Warning("[Contenu] Origine illisible pour '" + theme->Id() + "' : " + failure.message());
        return false;
    }
    return ToLower(folder.string()).starts_with(ToLower(own.string()) + "/");
}

std::vector<std::string> ThemeCatalog::MissingAmong(const std::vector<std::string>& themeIds) {
    std::vector<std::string> missing;
    std::ranges::copy_if(themeIds, std::back_inserter(missing), [](const auto& id) { return !Find(id); });
    return missing;
}

SoundThemeRef ThemeCatalog::BuildMix(const std::vector<std::string>& themeIds) {
    std::vector<SoundThemeRef> themes;
    for (const std::string& id : themeIds) {
        SoundThemeRef theme = Find(id);
        if (theme && theme->Count() > 0) themes.push_back(std::move(theme));
    }
    if (themes.size() < 2) return themes.empty() ? nullptr : themes.front();
    return SoundTheme::CreateMix(BuildMixName(themes), themes);
}

void ThemeCatalog::ResetState() {
    sources.clear();
    cache.reset();
    hidden.clear();
    preferred.clear();
}

}  // namespace tovrik
