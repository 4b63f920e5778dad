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
    std::string problem;
    const AudioSamplesRef samples = Read(&problem);
    externalFailed = !samples;
    if (samples)
        externalClip = samples->ToClip(Id());
    else
        Log::Warning("[Contenu] '" + Id() + "' " + problem);
    return externalClip;
}

AudioSamplesRef SoundReference::Read(std::string* problem) const {
    const auto fail = [&](const std::string& reason) {
        if (problem) *problem = reason;
        return nullptr;
    };
    if (authored.clip) return AudioSamples::FromClip(authored.clip);
    const auto bytes = externalFile.empty() ? std::nullopt : Files::Read(externalFile);
    if (!bytes) return fail("introuvable : " + externalFile);
    AudioSamplesRef samples = AudioSampleUtils::AcceptOutside(WavCodec::Decode(*bytes, LongestSeconds));
    if (!samples || samples->IsEmpty()) return fail(": fichier illisible ou vide (" + externalFile + ").");
    return samples;
}

}  // namespace tovrik
