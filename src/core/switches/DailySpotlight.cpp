#include "core/switches/DailySpotlight.h"

#include <algorithm>

#include "core/switches/DailyThemes.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "networking/WorkshopService.h"

namespace tovrik {

void DailySpotlight::Detect(const Celebration& celebrate) {
    if (hasLooked || !celebrate || !WorkshopServices::Available()) return;
    hasLooked = true;
    WorkshopServices::Current()->BrowseMine([celebrate](const std::vector<WorkshopEntry>& own) {
        if (!own.empty()) WhenSelectionKnown([own, celebrate] { Celebrate(own, celebrate); });
    });
}

void DailySpotlight::WhenSelectionKnown(Callback<void()> then) {
    if (DailyThemes::Loaded()) return then();
    selection = DailyThemes::Changed.On([then = std::move(then)] {
        selection.End();
        then();
    });
    DailyThemes::Refresh();
}

void DailySpotlight::Celebrate(const std::vector<WorkshopEntry>& own, const Celebration& celebrate) {
    const std::string& day = DailyThemes::Day();
    if (day.empty() || Settings::GetText(CelebratedKey) == day) return;
    std::vector<std::string> titles;
    for (const WorkshopEntry& item : own) {
        if (item.id.empty()) continue;
        const auto times = std::ranges::count(DailyThemes::Ids(), item.id);
        titles.insert(titles.end(), static_cast<std::size_t>(times), IsBlank(item.title) ? item.id : item.title);
    }
    if (titles.empty()) return;
    Settings::SetText(CelebratedKey, day);
    Settings::Save();
    celebrate(titles);
}

void DailySpotlight::Forget() {
    hasLooked = false;
    Settings::Delete(CelebratedKey);
    Settings::Save();
}

void DailySpotlight::ResetState() {
    hasLooked = false;
    selection.End();
}

}  // namespace tovrik
