// Which sound packs exist on the device: those of the game, of the workshop and the player's own, merged by id.
#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Files.h"
#include "themes/ThemeSource.h"

namespace tovrik {

class ThemeCatalog {
public:
    static constexpr const char* BuiltInFolder = "Themes";

    static void AddSource(std::shared_ptr<IThemeSource> source);  // before the first read: instead of the usual ones
    static void Invalidate();                                     // the next read looks at every source again

    static const std::vector<SoundThemeRef>& Themes();  // sorted by id
    static int Looks();                                 // how often the sources were looked at
    static std::vector<SoundThemeRef> AvailableAtLaunch();
    static SoundThemeRef Find(const std::string& themeId);
    // Ids are made of names, so packs of different makers may share one. Of those, only the first is listed, unless a
    // room plays another: until the next call, those of these workshop items are, by pack id.
    static void Prefer(std::map<std::string, std::string> itemIds);
    static bool IsUserCreated(const SoundThemeRef& theme);
    static Path UserThemesFolder();
    static std::vector<std::string> MissingAmong(const std::vector<std::string>& themeIds);

    // What is played for a selection: none, the one pack there is, or a mix of those that exist.
    static SoundThemeRef BuildMix(const std::vector<std::string>& themeIds);
    static void ResetState();
};

}  // namespace tovrik
