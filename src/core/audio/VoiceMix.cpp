#include "core/audio/VoiceMix.h"

#include <algorithm>

#include "engine/base/Numbers.h"

namespace tovrik {

float VoiceMix::VolumeFor(const std::string& playerId) {
    const auto found = levels.find(playerId);
    return found == levels.end() ? 1 : found->second;
}

bool VoiceMix::IsMuted(const std::string& playerId) { return VolumeFor(playerId) <= 0.0001f; }

void VoiceMix::SetVolume(const std::string& playerId, float volume) {
    if (playerId.empty()) return;
    volume = std::clamp(volume, 0.0f, 1.0f);
    if (AreClose(volume, 1)) {
        if (levels.erase(playerId) > 0) Changed.Raise();
        return;
    }
    const auto found = levels.find(playerId);
    if (found != levels.end() && AreClose(found->second, volume)) return;
    levels[playerId] = volume;
    Changed.Raise();
}

void VoiceMix::Forget() {
    if (levels.empty()) return;
    levels.clear();
    Changed.Raise();
}

void VoiceMix::ResetState() {
    levels.clear();
    Changed.Clear();
}

}  // namespace tovrik
