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

bool SoundReference::IsLoadedAhead() {
    if (authored.clip || externalFile.empty() || externalClip || externalFailed || loading.IsDone()) return true;
    if (!loading.IsRunning())
        loading = WorkerTask<Loaded>::Run([sound = shared_from_this()] { return sound->LoadFile(); });
    return false;
}

void SoundReference::LetGo() {
    externalClip = nullptr;
    loading = {};
}

SoundReference::Loaded SoundReference::LoadFile() const {
    Loaded loaded;
    if (const AudioSamplesRef samples = Read(&loaded.problem)) loaded.clip = samples->ToClip(Id());
    return loaded;
}

AudioClipRef SoundReference::LoadExternal() {
    if (externalClip || externalFailed) return externalClip;
    const bool isAhead = loading.IsDone() && !loading.HasFailed();
    const Loaded loaded = isAhead ? loading.Take() : LoadFile();
    loading = {};
    externalClip = loaded.clip;
    externalFailed = !loaded.clip;
    if (externalFailed) Log::Warning("[Contenu] '" + Id() + "' " + loaded.problem);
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
