// The sounds that this player has banned: they are never drawn for a round that this device starts.
#pragma once
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/Event.h"

namespace tovrik {

class SoundReference;
using SoundReferenceRef = std::shared_ptr<SoundReference>;

class ThemeBanMemory {
public:
    static constexpr std::string_view Key = "tovrik.sounds.banned";
    static constexpr char Separator = '\n';

    static std::set<std::string> Snapshot();  // a copy, which later changes do not reach
    static bool IsBanned(const std::string& soundId);
    static void SetBanned(const std::string& soundId, bool isBanned);
    static int RemainingIn(const std::vector<SoundReferenceRef>& sounds);  // playable ones that are not banned
    static inline Event<> Changed;

    static void Forget();   // in the store too
    static void Install();  // forgets with every wipe of the save
    static void ResetState();

private:
    static std::set<std::string>& Load();
    static inline std::optional<std::set<std::string>> banned;  // none: not read yet
    static inline Subscription wiped;
};

}  // namespace tovrik
