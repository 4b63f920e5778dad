#include "themes/ThemeManifest.h"

#include <set>

#include "engine/base/Format.h"
#include "engine/base/Text.h"

namespace tovrik {

std::vector<std::string> ThemeManifest::Validate() const {
    std::vector<std::string> problems;
    if (format > CurrentFormat) {
        problems.push_back(Format("Pack ecrit pour un format plus recent ({0} > {1}).", format, CurrentFormat));
    }
    if (IsBlank(id)) problems.emplace_back("Identifiant de pack manquant.");
    if (sounds.empty()) {
        problems.emplace_back("Aucun son.");
        return problems;
    }
    if (sounds.size() > MaxSounds) {
        problems.push_back(Format("Trop de sons ({0} > {1}).", sounds.size(), MaxSounds));
        return problems;
    }
    std::set<std::string> seen;
    for (const ThemeManifestSound& sound : sounds) {
        const std::string& label = IsBlank(sound.name) ? sound.id : sound.name;
        if (IsBlank(sound.id)) {
            problems.emplace_back("Un son n'a pas d'identifiant.");
            continue;
        }
        if (const std::size_t length = Utf16Length(sound.id); length > MaxSoundIdLength) {
            problems.push_back(Format("'{0}' : identifiant trop long ({1} > {2}).", label, length, MaxSoundIdLength));
        }
        if (!seen.insert(sound.id).second) problems.push_back("'" + label + "' : identifiant en double.");
        if (IsBlank(sound.file)) {
            problems.push_back("'" + label + "' : aucun fichier — ce son ne serait jamais tire.");
        }
    }
    return problems;
}

}  // namespace tovrik
