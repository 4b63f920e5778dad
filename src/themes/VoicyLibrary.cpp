#include "themes/VoicyLibrary.h"

#include <memory>

#include "backend/Api.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "themes/ThemeCatalog.h"
#include "themes/VoicyAnswers.h"
#include "themes/VoicyAwareWorkshop.h"

namespace tovrik {

namespace {

std::unique_ptr<VoicyAwareWorkshop> workshop;  // around the platform's
Subscription featureHeard;

std::string Ask(const std::string& action) { return std::string(VoicyLibrary::Endpoint) + "?action=" + action; }

}  // namespace

void VoicyLibrary::Install() {
    WorkshopServices::Decorate([](IWorkshopService* service) {
        workshop = std::make_unique<VoicyAwareWorkshop>(*service);
        return workshop.get();
    });
    featureHeard = VoicyFeature::Changed.On(OnFeatureChanged);
}

void VoicyLibrary::ResetState() {
    featureHeard.End();
    workshop.reset();
    for (Event<>* event : {&AvailabilityChanged, &NamesChanged, &InstalledChanged}) event->Clear();
}

void VoicyLibrary::OnFeatureChanged() {
    ThemeCatalog::Invalidate();
    InstalledChanged.Raise();
    AvailabilityChanged.Raise();
}

Ref<VoicyLibrary> VoicyLibrary::Open() { return VoicyFeature::Enabled() ? Instance() : nullptr; }

bool VoicyLibrary::Available() { return VoicyFeature::Enabled() && (!Exists() || Instance()->relayAvailable); }

void VoicyLibrary::SetAvailable(bool isAvailable) {
    if (relayAvailable == isAvailable) return;
    relayAvailable = isAvailable;
    AvailabilityChanged.Raise();
}

// Pages and cards

void VoicyLibrary::Browse(const std::string& search, int page, PageCallback completed, bool recent) {
    const int number = std::max(1, page);
    if (const auto library = Open()) {
        library->Start(library->BrowseRoutine(search, number, std::move(completed), recent));
    } else {
        completed({{}, 0, number});
    }
}

Routine<> VoicyLibrary::BrowseRoutine(std::string search, int number, PageCallback completed, bool recent) {
    const ApiAnswer answer = co_await CallApi(
        {.operation = Format("{0}&page={1}&sort={2}", Ask("Browse"), number, recent ? "recent" : "popular") +
                      "&search=" + EscapeForm(search),
         .timeoutSeconds = BrowseTimeoutSeconds});
    std::vector<WorkshopEntry> entries;
    int total = 0;
    std::string unreadable;
    if (!answer.IsSuccess()) {
        Log::Warning("[Voicy] Recherche injoignable : " + answer.error);
    } else if (const auto payload = answer.Read<BrowsePayload>(&unreadable); payload && payload->success) {
        SetAvailable(payload->available);
        total = payload->total;
        entries = Convert(payload->packs);
    } else if (!unreadable.empty()) {
        Log::Warning("[Voicy] Reponse de recherche illisible : " + unreadable);
    } else {
        Log::Warning("[Voicy] Recherche refusee : " + (payload ? payload->message : ""));
    }
    Log::Info(Format("[Voicy] Recherche '{0}' page {1} : {2} pack(s) sur {3}.", search, number, entries.size(), total));
    WorkshopPage page(std::move(entries), total, number);
    page.isReached = answer.IsSuccess();
    completed(page);
}

void VoicyLibrary::BrowseIds(const std::vector<std::string>& packIds, EntriesCallback completed) {
    const auto library = packIds.empty() ? nullptr : Open();
    if (library) {
        library->Start(library->CardsRoutine(packIds, std::move(completed)));
    } else {
        completed({});
    }
}

Routine<> VoicyLibrary::CardsRoutine(std::vector<std::string> packIds, EntriesCallback completed) {
    const ApiAnswer answer = co_await CallApi(
        {.operation = Ask("Cards") + "&ids=" + EscapeForm(Join(packIds, ",")), .timeoutSeconds = BrowseTimeoutSeconds});
    std::vector<WorkshopEntry> entries;
    std::string unreadable;
    if (!answer.IsSuccess()) {
        Log::Warning("[Voicy] Cartes par numero injoignables : " + answer.error);
    } else if (const auto payload = answer.Read<BrowsePayload>(&unreadable)) {
        entries = Convert(payload->packs);
    } else if (!unreadable.empty()) {
        Log::Warning("[Voicy] Cartes par numero illisibles : " + unreadable);
    }
    completed(entries);
}

std::vector<WorkshopEntry> VoicyLibrary::Convert(const std::vector<BrowsePack>& packs) {
    std::vector<WorkshopEntry> entries;
    for (const BrowsePack& pack : packs) {
        if (!IsPackId(pack.id)) continue;
        Remember(pack.id, pack.name);
        entries.push_back({.id = pack.id,
                           .title = pack.name,
                           .author = Author,
                           .soundCount = pack.soundCount,
                           .installed = IsInstalled(pack.id),
                           .subscriptions = static_cast<std::uint64_t>(std::max<std::int64_t>(0, pack.views)),
                           .previewUrl = pack.preview});
    }
    return entries;
}

// Names

void VoicyLibrary::Remember(const std::string& packId, const std::string& name) {
    if (!IsBlank(name)) names[packId] = Trim(name);
}

std::string VoicyLibrary::NameOf(const std::string& themeId) {
    if (!themeId.starts_with(ThemePrefix)) return {};
    const std::string packId = themeId.substr(ThemePrefix.size());
    const auto library = IsPackId(packId) ? Instance() : nullptr;
    if (!library) return {};
    if (const auto known = library->names.find(packId); known != library->names.end()) return known->second;
    if (VoicyFeature::Enabled() && library->asked.insert(packId).second) library->Start(library->NameRoutine(packId));
    return {};
}

Routine<> VoicyLibrary::NameRoutine(std::string packId) {
    const ApiAnswer answer =
        co_await CallApi({.operation = Ask("Pack") + "&id=" + packId, .timeoutSeconds = BrowseTimeoutSeconds});
    if (!answer.IsSuccess()) {
        asked.erase(packId);
        co_return;
    }
    std::string unreadable;
    const auto payload = answer.Read<PackPayload>(&unreadable);
    if (!unreadable.empty()) Log::Warning("[Voicy] Nom du pack " + packId + " illisible : " + unreadable);
    if (!payload || !payload->success || !payload->pack) co_return;
    Remember(packId, payload->pack->name);
    NamesChanged.Raise();
}

// Reports

void VoicyLibrary::ReportView(const SoundThemeRef& pack, const SoundReferenceRef& sound) {
    ReportSound("View", pack, sound);
}

void VoicyLibrary::ReportShare(const SoundThemeRef& pack, const SoundReferenceRef& sound) {
    ReportSound("Share", pack, sound);
}

void VoicyLibrary::ReportSound(const char* action, const SoundThemeRef& pack, const SoundReferenceRef& sound) {
    if (!sound) return;
    const std::string packId = !sound->LentWorkshopId().empty() ? sound->LentWorkshopId()
                               : pack                           ? pack->WorkshopId()
                                                                : std::string();
    if (IsPackId(packId) && sound->Id().size() > 1 && sound->Id().starts_with('v'))
        Report(action, packId, sound->Id().substr(1));
}

void VoicyLibrary::Report(const std::string& action, const std::string& packId, const std::string& clipId) {
    if (const auto library = Open()) library->Start(library->ReportRoutine(action, packId, clipId));
}

Routine<> VoicyLibrary::ReportRoutine(std::string action, std::string packId, std::string clipId) {
    FormFields form{{"id", packId}, {"player", LocalPlayerId()}};
    if (!clipId.empty()) form.emplace_back("clip", clipId);
    const ApiAnswer answer =
        co_await CallApi({.operation = Ask(action), .form = std::move(form), .timeoutSeconds = BrowseTimeoutSeconds});
    if (!answer.IsSuccess()) Log::Warning("[Voicy] Rapport d'engagement non parti : " + answer.error);
}

}  // namespace tovrik
