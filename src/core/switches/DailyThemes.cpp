#include "core/switches/DailyThemes.h"

#include "backend/TovrikBackend.h"
#include "engine/base/Format.h"
#include "engine/base/Settings.h"

namespace tovrik {

std::string DailyThemes::UtcDay() { return Format("{0:yyyy-MM-dd}", Clock::UtcNow()); }

void DailyThemes::Refresh(bool force) {
    const bool isFresh = loadedAt.IsWithin(StaleSeconds) && day == UtcDay();
    if (isLoading || (isFresh && !force)) return;
    if (const Ref<TovrikBackend> backend = TovrikBackend::Instance()) {
        isLoading = true;
        backend->FetchDailyThemes(Receive);
    }
}

void DailyThemes::Receive(const std::optional<DailyThemePick>& pick) {
    isLoading = false;
    if (!pick) return;
    ids = pick->ids;
    day = pick->day.empty() ? UtcDay() : pick->day;
    loadedAt = Moment::Now();
    Changed.Raise();
}

int DailyThemes::Unseen() {
    return day.empty() || Settings::GetText(SeenKey) == day ? 0 : static_cast<int>(ids.size());
}

void DailyThemes::MarkSeen() {
    if (Unseen() == 0) return;
    Settings::SetText(SeenKey, day);
    Settings::Save();
}

void DailyThemes::ForgetSeen() {
    Settings::Delete(SeenKey);
    Settings::Save();
}

void DailyThemes::ResetState() {
    ids.clear();
    day.clear();
    isLoading = false;
    loadedAt = {};
    Changed.Clear();
}

}  // namespace tovrik
