#include "themes/ThemeBanMemory.h"

#include <algorithm>

#include "core/session/SaveReset.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "themes/SoundReference.h"

namespace tovrik {

std::set<std::string>& ThemeBanMemory::Load() {
    if (!banned) {
        banned.emplace();
        for (const std::string& line : Split(Settings::GetText(Key), Separator)) {
            if (const std::string_view id = Trim(line); !id.empty()) banned->emplace(id);
        }
    }
    return *banned;
}

std::set<std::string> ThemeBanMemory::Snapshot() { return Load(); }
bool ThemeBanMemory::IsBanned(const std::string& soundId) { return Load().contains(soundId); }

void ThemeBanMemory::SetBanned(const std::string& soundId, bool isBanned) {
    if (soundId.empty()) return;
    std::set<std::string>& all = Load();
    const bool hasChanged = isBanned ? all.insert(soundId).second : all.erase(soundId) > 0;
    if (!hasChanged) return;
    Settings::SetText(Key, Join({all.begin(), all.end()}, std::string(1, Separator)));
    Settings::Save();
    Changed.Raise();
}

int ThemeBanMemory::RemainingIn(const std::vector<SoundReferenceRef>& sounds) {
    return static_cast<int>(std::ranges::count_if(
        sounds, [](const auto& sound) { return sound && sound->IsPlayable() && !IsBanned(sound->Id()); }));
}

void ThemeBanMemory::Forget() {
    Settings::Delete(Key);
    Settings::Save();
    banned.reset();
    Changed.Raise();
}

void ThemeBanMemory::Install() { wiped = SaveReset::Happened.On(Forget); }

void ThemeBanMemory::ResetState() {
    banned.reset();
    wiped.End();
    Changed.Clear();
}

}  // namespace tovrik
