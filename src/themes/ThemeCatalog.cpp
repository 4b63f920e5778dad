#include "themes/ThemeCatalog.h"

#include <algorithm>
#include <optional>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "themes/FolderThemeSource.h"
#include "themes/KeptPacks.h"

namespace tovrik {

namespace {

std::vector<std::shared_ptr<IThemeSource>> sources;
std::optional<std::vector<SoundThemeRef>> cache;
std::vector<SoundThemeRef> loaded;  // those of all sources, in their order
std::map<std::string, std::string> preferred;
std::string ownFolder;  // of the player's packs, as Whole gives it; empty until it is wanted
int looks = 0;
bool isStale = false;  // the old packs stay until the new ones are read, and with them the pictures that both have

// To compare folders: lobbies ask this of hundreds of packs, so it leaves the file system alone.
std::string Whole(const Path& folder, std::error_code& failure) {
    return ToLower(std::filesystem::absolute(folder, failure).lexically_normal().native());
}

bool IsPreferred(const SoundTheme& theme) {
    const auto item = preferred.find(theme.Id());
    return item != preferred.end() && item->second == theme.WorkshopId();
}

// Of those with one id the first, or the one that is preferred to it. Those of the game itself are never hidden.
std::vector<SoundThemeRef> Merged() {
    std::map<std::string, SoundThemeRef, OrdinalLess> listed;
    for (const SoundThemeRef& theme : loaded) {
        SoundThemeRef& place = listed.emplace(theme->Id(), theme).first->second;
        if (place->IsExternal() && !IsPreferred(*place) && IsPreferred(*theme)) place = theme;
    }
    std::vector<SoundThemeRef> merged;
    for (auto& [id, theme] : listed) merged.push_back(std::move(theme));
    return merged;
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
    loaded.clear();
    KeptPacks::BeginLook();
    for (const auto& source : std::vector(sources)) {
        for (const SoundThemeRef& theme : source->Load()) {
            if (theme && theme->Count() > 0) loaded.push_back(theme);
        }
    }
    KeptPacks::EndLook();
    cache = Merged();
    isStale = false;
    ++looks;
    return *cache;
}

int ThemeCatalog::Looks() { return looks; }

std::vector<SoundThemeRef> ThemeCatalog::AvailableAtLaunch() {
    std::vector<SoundThemeRef> themes;
    std::ranges::copy_if(Themes(), std::back_inserter(themes),
                         [](const auto& theme) { return theme->AvailableAtLaunch(); });
    return themes;
}

SoundThemeRef ThemeCatalog::Find(const std::string& themeId) {
    if (themeId.empty()) return nullptr;
    const auto& themes = Themes();
    const auto found = std::ranges::lower_bound(themes, themeId, OrdinalLess{}, &SoundTheme::Id);
    return found == themes.end() || (*found)->Id() != themeId ? nullptr : *found;
}

void ThemeCatalog::Prefer(std::map<std::string, std::string> itemIds) {
    preferred = std::move(itemIds);
    if (cache) cache = Merged();
}

Path ThemeCatalog::UserThemesFolder() { return Files::DataFolder() / "Themes"; }

bool ThemeCatalog::IsUserCreated(const SoundThemeRef& theme) {
    if (!theme || theme->SourceFolder().empty()) return false;
    std::error_code failure;
    const std::string folder = Whole(theme->SourceFolder(), failure);
    if (ownFolder.empty() && !failure) ownFolder = Whole(UserThemesFolder(), failure);
    if (!failure)
        return folder.size() > ownFolder.size() && folder[ownFolder.size()] == '/' && folder.starts_with(ownFolder);
    Log::Warning("[Contenu] Origine illisible pour '" + theme->Id() + "' : " + failure.message());
    return false;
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
    loaded.clear();
    preferred.clear();
    ownFolder.clear();
    KeptPacks::ResetState();
}

}  // namespace tovrik
