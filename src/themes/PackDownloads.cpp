#include "themes/PackDownloads.h"

#include "core/Moment.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "localization/Localized.h"
#include "networking/WorkshopService.h"
#include "themes/ThemeCatalog.h"

namespace tovrik {

void PackDownloads::Start(const std::string& itemId) {
    if (itemId.empty() || !WorkshopServices::Available()) return;
    WorkshopServices::Current()->Download(itemId);
    const Ref<PackDownloads> all = Instance();
    if (!all || all->watches.contains(itemId)) return;
    all->stalled.erase(itemId);
    all->watches[itemId] = nullptr;  // its first look is within Start
    const Ref<Task> watch = all->Component::Start(all->Watch(itemId));
    if (const auto begun = all->watches.find(itemId); begun != all->watches.end()) begun->second = watch;
}

bool PackDownloads::IsRunning(const std::string& itemId) { return Exists() && Instance()->watches.contains(itemId); }

bool PackDownloads::HasStalled(const std::string& itemId) { return Exists() && Instance()->stalled.contains(itemId); }

float PackDownloads::Progress(const std::string& itemId) {
    return WorkshopServices::Available() ? WorkshopServices::Current()->DownloadProgress(itemId) : -1;
}

std::string PackDownloads::Text(const std::string& itemId) {
    const float part = Progress(itemId);
    return part < 0 ? Localized::Get("lobby.downloading") : Format("{0:0} %", part * 100);
}

// A newer version of an installed pack is here only once its download has ended.
Routine<> PackDownloads::Watch(std::string itemId) {
    const auto isComplete = [&] { return IsHere(itemId) && !WorkshopServices::Current()->IsDownloading(itemId); };
    Moment moved = Moment::Now();
    float furthest = -1;
    while (moved.IsWithin(StallSeconds) && !isComplete()) {
        constexpr float step = 0.0005f;
        const float part = Progress(itemId);
        if (part > furthest + step ||
            (WorkshopServices::Available() && WorkshopServices::Current()->IsDownloading(itemId))) {
            furthest = std::max(furthest, part);
            moved = Moment::Now();
        }
        Changed.Raise(itemId);
        co_await RealSeconds(LookSeconds);
    }
    const bool isStalled = !isComplete();
    if (isStalled)
        Log::Warning("[Atelier] Aucun avancement sur l'item " + itemId +
                     Format(" depuis {0:0} s : veille arretee. ", StallSeconds) +
                     "Steam peut tres bien continuer de son cote.");
    else
        ThemeCatalog::Invalidate();
    End(itemId, isStalled);
}

void PackDownloads::End(const std::string& itemId, bool isStalled) {
    watches.erase(itemId);
    if (isStalled) stalled.insert(itemId);
    Changed.Raise(itemId);
}

bool PackDownloads::IsHere(const std::string& itemId) {
    return WorkshopServices::Available() && WorkshopServices::Current()->IsInstalled(itemId) &&
           !(Exists() && Instance()->leaving.contains(itemId));
}

void PackDownloads::GiveBack(const std::string& itemId, Callback<void(bool)> done) {
    const Ref<PackDownloads> all = itemId.empty() || !WorkshopServices::Available() ? nullptr : Instance();
    if (!all) return;
    if (const auto watch = all->watches.extract(itemId); watch && watch.mapped()) watch.mapped()->Stop();
    all->stalled.erase(itemId);
    all->leaving.insert(itemId);
    Changed.Raise(itemId);
    const auto answered = [all = all.Get(), itemId, done = std::move(done)](bool isGone) {
        all->leaving.erase(itemId);
        if (!isGone)
            Log::Warning("[Atelier] Suppression de " + itemId + " refusee par Steam : le pack est toujours installe.");
        Changed.Raise(itemId);
        done(isGone);
    };
    WorkshopServices::Current()->Unsubscribe(itemId, WhileAlive(all.Get(), answered));
}

bool PackDownloads::IsAnyLeaving() { return Exists() && !Instance()->leaving.empty(); }

}  // namespace tovrik
