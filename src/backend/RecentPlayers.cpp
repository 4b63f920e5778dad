#include "backend/RecentPlayers.h"

#include <algorithm>

#include "core/session/SaveReset.h"
#include "engine/base/Format.h"
#include "engine/base/Numbers.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"

namespace tovrik {

namespace {

constexpr std::int64_t YearTenThousand = 3'652'059 * DateTime::TicksPerDay;  // no date goes that far

}  // namespace

const std::vector<RecentPlayers::Entry>& RecentPlayers::All() {
    if (isLoaded) return entries;
    isLoaded = true;
    entries.clear();
    for (const std::string& line : Split(Settings::GetText(Key), RecordSeparator)) {
        const std::size_t first = line.find(FieldSeparator), second = line.find(FieldSeparator, first + 1);
        if (first == std::string::npos || second == std::string::npos) continue;
        const auto ticks = ParseInt64(line.substr(0, first));
        if (!ticks || *ticks < 0 || *ticks >= YearTenThousand) continue;
        entries.push_back({line.substr(first + 1, second - first - 1), line.substr(second + 1), {*ticks}});
    }
    return entries;
}

std::string RecentPlayers::NameOf(std::string_view id) {
    const auto entry = id.empty() ? All().end() : std::ranges::find(All(), id, &Entry::id);
    return entry == All().end() ? "" : entry->name;
}

bool RecentPlayers::Insert(const std::string& id, const std::string& name) {
    constexpr char separators[] = {RecordSeparator, FieldSeparator, 0};
    // An id is never altered, so one that would break the stored list apart is refused.
    if (id.empty() || id.find_first_of(separators) != std::string::npos) return false;
    std::string clean = name;
    std::ranges::replace_if(clean, [](char c) { return c == RecordSeparator || c == FieldSeparator; }, ' ');
    clean = std::string(Trim(clean));
    if (clean.empty()) return false;

    All();
    if (!entries.empty() && entries.front().id == id && entries.front().name == clean) return false;
    std::erase_if(entries, [&](const Entry& entry) { return entry.id == id; });
    entries.insert(entries.begin(), {id, clean, Clock::UtcNow()});
    if (entries.size() > Capacity) entries.resize(Capacity);
    return true;
}

void RecentPlayers::Note(const std::string& id, const std::string& name) { NoteAll({{id, name}}); }

void RecentPlayers::NoteAll(const std::vector<std::pair<std::string, std::string>>& idsAndNames) {
    bool isChanged = false;
    for (const auto& [id, name] : idsAndNames) isChanged |= Insert(id, name);
    if (!isChanged) return;
    Write();
    Changed.Raise();
}

void RecentPlayers::Write() {
    std::string text;
    for (const Entry& entry : entries) {
        if (!text.empty()) text += RecordSeparator;
        text += ToText(entry.playedAt.ticks) + FieldSeparator + entry.id + FieldSeparator + entry.name;
    }
    Settings::SetText(Key, text);
    Settings::Save();
}

void RecentPlayers::Forget() {
    entries.clear();
    isLoaded = true;
    Settings::Delete(Key);
    Settings::Save();
    Changed.Raise();
}

void RecentPlayers::Install() { saveReset = SaveReset::Happened.On(Forget); }

void RecentPlayers::ResetState() {
    entries.clear();
    isLoaded = false;
    saveReset.End();
    Changed.Clear();
}

}  // namespace tovrik
