#include "themes/ThemeArrivalMemory.h"

#include <set>

#include "core/session/SaveReset.h"
#include "engine/base/DateTime.h"
#include "engine/base/Numbers.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"

namespace tovrik {

std::map<std::string, std::int64_t>& ThemeArrivalMemory::Load() {
    if (!arrivals) {
        arrivals.emplace();
        for (const std::string& line : Split(Settings::GetText(Key), Separator)) {
            const std::size_t stamp = line.rfind(Stamp);
            if (stamp == std::string::npos || stamp == 0) continue;
            if (const auto time = ParseInt64(line.substr(stamp + 1))) (*arrivals)[line.substr(0, stamp)] = *time;
        }
    }
    return *arrivals;
}

void ThemeArrivalMemory::Save() {
    std::vector<std::string> lines;
    for (const auto& [id, time] : Load()) lines.push_back(id + Stamp + std::to_string(time));
    Settings::SetText(Key, Join(lines, std::string(1, Separator)));
    Settings::Save();
}

std::int64_t ThemeArrivalMemory::ArrivedAt(const std::string& packId) {
    const auto& known = Load();
    const auto found = known.find(packId);
    return found == known.end() ? Unknown : found->second;
}

void ThemeArrivalMemory::NoteArrivals(const std::vector<std::string>& packIds) {
    auto& known = Load();
    const std::int64_t now = Clock::UtcNow().ticks;
    bool hasNew = false;
    for (const std::string& id : packIds)
        if (!id.empty() && known.try_emplace(id, now).second) hasNew = true;
    if (hasNew) Save();
}

void ThemeArrivalMemory::Prune(const std::vector<std::string>& stillPresent) {
    const std::set<std::string> present(stillPresent.begin(), stillPresent.end());
    if (std::erase_if(Load(), [&](const auto& arrival) { return !present.contains(arrival.first); }) > 0) Save();
}

void ThemeArrivalMemory::Forget() {
    Settings::Delete(Key);
    Settings::Save();
    arrivals.reset();
}

void ThemeArrivalMemory::Install() { wiped = SaveReset::Happened.On(Forget); }

void ThemeArrivalMemory::ResetState() {
    arrivals.reset();
    wiped.End();
}

}  // namespace tovrik
