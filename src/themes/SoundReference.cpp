#include "themes/SoundReference.h"

#include <algorithm>

#include "audio/AudioSampleUtils.h"
#include "audio/WavCodec.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace tovrik {

SoundReferenceRef SoundReference::Create(Authored authored) {
    auto sound = std::make_shared<SoundReference>(authored.id);
    sound->authored = std::move(authored);
    return sound;
}

SoundReferenceRef SoundReference::CreateLent(const std::string& soundId, const std::string& displayName,
                                             const std::string& packName, const std::string& packWorkshopId,
                                             AudioClipRef clip, SharedPictureRef picture) {
    auto sound = Create({.id = soundId,
                         .displayNameKey = {},
                         .displayName = displayName.empty() ? soundId : displayName,
                         .image = std::move(picture),
                         .clip = std::move(clip)});
    sound->lentPackName = packName;
    sound->lentWorkshopId = packWorkshopId;
    return sound;
}

void SoundReference::BindExternalFile(const std::string& path, const std::string& soundId,
                                      const std::string& displayName, float difficulty) {
    externalFile = path;
    authored.id = soundId;
    authored.displayName = displayName;
    authored.difficulty = difficulty > 0 ? std::min(difficulty, 1.0F) : 0;
}

AudioClipRef SoundReference::ReferenceClip() {
    if (authored.clip) return authored.clip;
    return externalFile.empty() ? nullptr : LoadExternal();
}

float SoundReference::ReferenceLength() const {
    return authored.clip ? static_cast<float>(authored.clip->Seconds()) : 0;
}

AudioClipRef SoundReference::LoadExternal() {
    if (externalClip || externalFailed) return externalClip;
    const auto bytes = Files::Read(externalFile);
    if (!bytes) {
        externalFailed = true;
        Log::Warning("[Contenu] '" + Id() + "' introuvable : " + externalFile);
        return nullptr;
    }
    const AudioSamplesRef samples = AudioSampleUtils::AcceptOutside(WavCodec::Decode(*bytes, LongestSeconds));
    if (!samples || samples->IsEmpty()) {
        externalFailed = true;
        Log::Warning("[Contenu] '" + Id() + "' : fichier illisible ou vide (" + externalFile + ").");
        return nullptr;
    }
    externalClip = samples->ToClip(Id());
    return externalClip;
}

}  // namespace tovrik
