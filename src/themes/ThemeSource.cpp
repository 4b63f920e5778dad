#include "themes/ThemeSource.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "networking/WorkshopService.h"
#include "themes/KeptPacks.h"

namespace tovrik {

std::vector<SoundThemeRef> BuiltInThemeSource::Load() {
    std::vector<SoundThemeRef> themes;
    for (const std::vector<Path>& places : Resources::Folders(resourcesFolder)) {
        SoundThemeRef theme;
        for (auto folder = places.begin(); !theme && folder != places.end(); ++folder)
            theme = KeptPacks::Read(*folder, places);
        if (!theme) continue;
        const auto other = std::ranges::find(themes, theme->Id(), &SoundTheme::Id);
        if (other == themes.end())
            themes.push_back(std::move(theme));
        else  // as in a copy that was only given another folder
            Log::Warning("[Contenu] '" + theme->SourceFolder() + "' ignore : '" + theme->Id() +
                         "' est deja l'identifiant de '" + (*other)->SourceFolder() + "'.");
    }
    return themes;
}

std::vector<SoundThemeRef> WorkshopThemeSource::Load() {
    IWorkshopService* workshop = WorkshopServices::Current();
    if (!workshop || !workshop->IsAvailable()) return {};
    std::vector<SoundThemeRef> themes;
    for (std::string folder : workshop->InstalledFolders()) {
        SoundThemeRef theme = KeptPacks::Read(folder);
        if (!theme) continue;
        while (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
        const std::string itemId = folder.substr(folder.find_last_of('/') + 1);
        const bool isNumber =
            !itemId.empty() && std::ranges::all_of(itemId, [](char c) { return c >= '0' && c <= '9'; });
        if (isNumber) theme->BindWorkshopId(itemId);
        themes.push_back(std::move(theme));
    }
    return themes;
}

}  // namespace tovrik
