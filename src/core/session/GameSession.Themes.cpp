#include "core/session/GameSession.h"

#include <algorithm>

#include "core/lent/LentSounds.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "themes/ThemeCatalog.h"

namespace tovrik {

namespace {

bool Contains(const std::vector<std::string>& ids, const std::string& id) {
    return std::ranges::find(ids, id) != ids.end();
}

std::string ValueOr(const std::map<std::string, std::string>& values, const std::string& key) {
    const auto found = values.find(key);
    return found == values.end() ? std::string() : found->second;
}

}  // namespace

SoundThemeRef GameSession::FallbackTheme(Packs which) {
    std::vector<SoundThemeRef> themes = ThemeCatalog::AvailableAtLaunch();
    if (which == Packs::SharedOnly) std::erase_if(themes, &SoundTheme::IsExternal);
    if (themes.empty()) {
        Log::Warning("[Session] Aucun theme jouable installe : la partie tournera sur des references synthetiques.");
        return nullptr;
    }
    if (themes.size() == 1) return themes.front();
    SoundThemeRef mix = SoundTheme::CreateMix("Mix", themes);
    std::vector<std::string> names;
    names.reserve(themes.size());
    for (const SoundThemeRef& member : themes) names.push_back(member->Name());
    Log::Info(Format("[Session] Melange de {0} themes, {1} sons : ", themes.size(), mix->Count()) + Join(names, ", "));
    return mix;
}

void GameSession::SelectThemes(const std::vector<std::string>& entries) {
    selectedThemeIds.clear();
    workshopByTheme.clear();
    hostSignature.clear();
    for (const std::string& entry : entries) {
        if (entry.empty()) continue;
        std::vector<std::string> fields = Split(entry, '|');
        fields.resize(std::max<std::size_t>(fields.size(), 3));
        const std::string &id = fields[0], &workshopId = fields[1], &signature = fields[2];
        if (!signature.empty()) hostSignature[id] = signature;
        if (Contains(selectedThemeIds, id)) continue;
        selectedThemeIds.push_back(id);
        if (!workshopId.empty()) workshopByTheme[id] = workshopId;
    }
    ThemeCatalog::Prefer(workshopByTheme);
    theme = ThemeCatalog::BuildMix(selectedThemeIds);
    if (!theme) theme = FallbackTheme(Packs::SharedOnly);
    ThemeSelectionChanged.Raise();
}

std::vector<std::string> GameSession::MissingThemes() const {
    std::vector<std::string> missing = ThemeCatalog::MissingAmong(selectedThemeIds);
    // A pack that the player made here is not the host's, even under the same id.
    for (const std::string& id : selectedThemeIds) {
        if (!Contains(missing, id) && workshopByTheme.contains(id) &&
            ThemeCatalog::IsUserCreated(ThemeCatalog::Find(id))) {
            missing.push_back(id);
        }
    }
    for (const std::string& id : selectedThemeIds) {
        const std::string expected = ValueOr(hostSignature, id);
        if (expected.empty() || Contains(missing, id)) continue;
        const std::string own = ThemeCatalog::Find(id)->ContentSignature();  // there, or it would be missing already
        if (own == expected) continue;
        Log::Info(
            Format("[Contenu] Le pack '{0}' n'est pas dans la version de l'hote (lui : {1}, moi : {2}) : il "
                   "compte comme manquant, et le telecharger reprendra la sienne.",
                   id, expected, own));
        missing.push_back(id);
    }
    std::erase_if(missing, [&](const std::string& id) { return IsLentHere(id); });
    return missing;
}

std::string GameSession::WorkshopIdFor(const std::string& themeId) const { return ValueOr(workshopByTheme, themeId); }

bool GameSession::IsLentHere(const std::string& themeId) const { return LentSounds::LentHere(WorkshopIdFor(themeId)); }

bool GameSession::ExpectsLentSounds() const {
    return LentSounds::AtPcTable() ||
           std::ranges::any_of(selectedThemeIds, [&](const std::string& id) { return IsLentHere(id); });
}

std::vector<SoundThemeRef> GameSession::PlayedThemes() const {
    std::vector<SoundThemeRef> played;
    if (!theme) return played;
    for (const SoundReferenceRef& sound : state.RoundSounds()) {
        SoundThemeRef source = theme->SourceOf(sound);
        if (std::ranges::find(played, source) == played.end()) played.push_back(std::move(source));
    }
    return played;
}

}  // namespace tovrik
