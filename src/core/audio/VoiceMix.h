// How loud the player wants to hear each other player, until the game is closed.
#pragma once
#include <map>
#include <string>

#include "engine/scene/Event.h"

namespace tovrik {

class VoiceMix {
public:
    static float VolumeFor(const std::string& playerId);  // 0 to 1; 1 unless it was changed
    static bool IsMuted(const std::string& playerId);
    static void SetVolume(const std::string& playerId, float volume);
    static void Forget();  // everyone is at full volume again
    static inline Event<> Changed;

    static void ResetState();

private:
    static inline std::map<std::string, float> levels;  // only those that differ from 1
};

}  // namespace tovrik
