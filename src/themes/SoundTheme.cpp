#include "themes/SoundTheme.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Hash.h"
#include "engine/base/Log.h"
#include "engine/base/SeededRandom.h"
#include "engine/base/Text.h"

namespace tovrik {

SoundThemeRef SoundTheme::Create(Authored authored) {
    auto theme = std::make_shared<SoundTheme>(authored.id);
    theme->authored = std::move(authored);
    return theme;
}

SoundThemeRef SoundTheme::CreateExternal(const std::string& themeId, const std::string& displayName,
                                         const std::string& author, std::vector<SoundReferenceRef> content,
                                         SharedPictureRef fallbackImage, const std::string& workshopId) {
    auto theme = std::make_shared<SoundTheme>("THEME_" + themeId);
    theme->authored.id = themeId;
    theme->authored.displayName = IsBlank(displayName) ? themeId : displayName;
    theme->authored.defaultSoundImage = std::move(fallbackImage);
    theme->authored.sounds = std::move(content);
    theme->author = author;
    theme->workshopId = workshopId;
    return theme;
}

SoundThemeRef SoundTheme::CreateMix(const std::string& displayName, const std::vector<SoundThemeRef>& themes) {
    auto mix = std::make_shared<SoundTheme>("THEME_Mix");
    mix->authored.id = "theme_mix";
    mix->authored.displayName = displayName;
    mix->isMix = true;
    for (const SoundThemeRef& theme : themes) {
        if (!theme) continue;
        mix->mixedFrom.push_back(theme);
        mix->authored.sounds.insert(mix->authored.sounds.end(), theme->Sounds().begin(), theme->Sounds().end());
        if (!mix->authored.icon) mix->authored.icon = theme->Icon();
    }
    return mix;
}

void SoundTheme::BindWorkshopId(const std::string& id) {
    if (!IsBlank(id)) workshopId = id;
}

SoundThemeRef SoundTheme::SourceOf(const SoundReferenceRef& sound) {
    if (sound && isMix) {
        for (const SoundThemeRef& member : mixedFrom) {
            if (std::ranges::find(member->Sounds(), sound) != member->Sounds().end()) return member;
        }
    }
    return shared_from_this();
}

SharedPictureRef SoundTheme::ImageFor(const SoundReferenceRef& sound) {
    if (sound && sound->Image()) return sound->Image();
    const SharedPictureRef& fromSource = SourceOf(sound)->DefaultSoundImage();
    return fromSource ? fromSource : authored.defaultSoundImage;
}

SoundReferenceRef SoundTheme::FindSound(const std::string& soundId) const {
    if (soundId.empty()) return nullptr;
    const auto found = std::ranges::find_if(
        authored.sounds, [&](const auto& sound) { return sound && sound->IsPlayable() && sound->Id() == soundId; });
    return found == authored.sounds.end() ? nullptr : *found;
}

std::string SoundTheme::ContentSignature() const {
    std::vector<std::string> ids;
    for (const auto& sound : authored.sounds) {
        if (sound && sound->IsPlayable()) ids.push_back(sound->Id());
    }
    std::ranges::sort(ids, OrdinalLess{});
    std::string all;
    for (const std::string& id : ids) all += id + '\n';
    return Format("{0}-{1:x8}", ids.size(), Fnv1a(all));
}

std::vector<SoundReferenceRef> SoundTheme::PickRound(int count, SeededRandom& random,
                                                     const std::set<std::string>* excludedIds) const {
    std::vector<SoundReferenceRef> all, allowed;
    for (const auto& sound : authored.sounds) {
        if (!sound || !sound->IsPlayable()) continue;
        all.push_back(sound);
        if (!excludedIds || !excludedIds->contains(sound->Id())) allowed.push_back(sound);
    }
    if (all.empty()) return {};
    if (allowed.empty()) {
        Log::Warning("[Contenu] '" + FallbackDisplayName() +
                     "' : tous les sons jouables sont ecartes, le tirage repart du contenu entier.");
        allowed = all;
    }
    std::vector<SoundReferenceRef> result, bag;
    while (static_cast<int>(result.size()) < count) {
        if (bag.empty()) bag = allowed;
        auto index = static_cast<std::size_t>(random.Next(static_cast<int>(bag.size())));
        if (bag.size() >= 2 && !result.empty() && bag[index] == result.back()) index = (index + 1) % bag.size();
        result.push_back(bag[index]);
        bag.erase(bag.begin() + static_cast<std::ptrdiff_t>(index));
    }
    return result;
}

}  // namespace tovrik
