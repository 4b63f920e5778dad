#include <map>

#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "engine/sound/AudioClip.h"

namespace tovrik {

AudioClipRef LoadAudioClip(std::string_view resourcePath) {
    struct Known {
        std::weak_ptr<const AudioClip> clip;
        bool isUnreadable = false;
    };
    static std::map<std::string, Known, std::less<>> clips;
    Known& known = clips.try_emplace(std::string(resourcePath)).first->second;
    if (AudioClipRef clip = known.clip.lock()) return clip;
    if (known.isUnreadable) return nullptr;

    const auto file = Resources::Bytes(resourcePath, {".ogg", ".wav", ".mp3", ".opus", ".flac"});
    if (!file) return nullptr;
    std::string error;
    AudioClipRef clip = DecodeAudio(*file, std::string(resourcePath.substr(resourcePath.rfind('/') + 1)), &error);
    known = {clip, clip == nullptr};
    if (!clip) Log::Warning("[Audio] Son '" + std::string(resourcePath) + "' illisible : " + error + ".");
    return clip;
}

}  // namespace tovrik
