/*
 * Finds a sound by its resource path and keeps one entry for each path asked for. The entry holds
 * the clip weakly: while somebody uses it, it is shared, and afterwards it is read again.
 */
#include <map>

#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "engine/sound/AudioClip.h"

namespace tovrik {

static AudioClipRef Load(std::string_view resourcePath, bool isMusic) {
    struct Known {
        std::weak_ptr<const AudioClip> clip;
        bool isUnreadable = false;
    };
    static std::map<std::string, Known, std::less<>> clips;
    Known& known = clips.try_emplace(std::string(resourcePath)).first->second;
    if (AudioClipRef clip = known.clip.lock()) return clip;
    if (known.isUnreadable) return nullptr;

    // Without a slash rfind gives npos, and adding 1 wraps to 0: the whole path.
    const std::string name(resourcePath.substr(resourcePath.rfind('/') + 1));
    for (const Path& file : Resources::FindAll(resourcePath, {".ogg", ".wav", ".mp3", ".opus", ".flac"})) {
        std::string error;
        ByteList bytes = Files::Read(file).value_or(ByteList());
        AudioClipRef clip = isMusic ? OpenMusic(std::move(bytes), name, &error) : DecodeAudio(bytes, name, &error);
        // Remembers a failure too, until a later file of the same path succeeds; a path without a
        // file may be tried again.
        known = {clip, clip == nullptr};
        if (clip) return clip;
        Log::Warning("[Audio] Son '" + std::string(resourcePath) + "' illisible : " + error + ".");
    }
    return nullptr;
}

AudioClipRef LoadAudioClip(std::string_view resourcePath) { return Load(resourcePath, false); }
AudioClipRef LoadMusic(std::string_view resourcePath) { return Load(resourcePath, true); }

}  // namespace tovrik
