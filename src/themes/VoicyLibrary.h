// The packs of the outside sound service Voicy. The game's backend relays searches, cards, contents and reports; sounds
// and pictures come from the service itself. A pack that is installed becomes a pack folder like any other, which
// VoicyAwareWorkshop shows beside those of the workshop.
//
// While the server keeps the feature closed, installed packs stay on disk unseen and nothing is asked.
#pragma once
#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Callback.h"
#include "engine/scene/PersistentSingleton.h"
#include "networking/WorkshopService.h"
#include "themes/PackArrivals.h"
#include "themes/SoundTheme.h"
#include "themes/VoicyFeature.h"
#include "themes/VoicyMediaCache.h"

namespace tovrik {

class VoicyLibrary : public PersistentSingleton<VoicyLibrary> {
public:
    static constexpr std::string_view IdPrefix = "77", ThemePrefix = "voicy-";
    static constexpr std::size_t IdLength = 12;
    static constexpr std::string_view Endpoint = "DorivVoicy.php";  // of the backend
    static constexpr double BrowseTimeoutSeconds = 15;              // and of all it is asked
    static constexpr const char* Author = "Voicy";
    static constexpr const char* SourcesFile = "sources.txt";  // the addresses a pack was made from
    static constexpr int StoredSampleRate = 22'050, StoredSeconds = 15;

    static void Install();  // before anything reads the catalogue of packs
    static void ResetState();

    static bool IsPackId(std::string_view id) {
        return id.size() == IdLength && id.starts_with(IdPrefix) &&
               std::ranges::all_of(id, [](char digit) { return digit >= '0' && digit <= '9'; });
    }
    static std::string ThemeIdFor(const std::string& packId) { return std::string(ThemePrefix) + packId; }

    static bool Available();  // open, and the service answers
    static inline Event<> AvailabilityChanged;
    using PageCallback = Callback<void(const WorkshopPage&)>;
    static void Browse(const std::string& search, int page, PageCallback completed, bool recent);
    using EntriesCallback = Callback<void(const std::vector<WorkshopEntry>&)>;
    static void BrowseIds(const std::vector<std::string>& packIds, EntriesCallback completed);

    static std::string NameOf(const std::string& themeId);  // empty: unknown; asked for once, until NamesChanged
    static inline Event<> NamesChanged;

    // A sound of a pack was listened to, or drawn for a round.
    static void ReportView(const SoundThemeRef& pack, const SoundReferenceRef& sound);
    static void ReportShare(const SoundThemeRef& pack, const SoundReferenceRef& sound);

    static Path Root();
    static const std::vector<std::string>& InstalledFolders();
    static inline Event<> InstalledChanged;
    static bool IsInstalled(const std::string& packId);
    static void Download(const std::string& packId);  // anew, if it is installed
    static bool IsDownloading(const std::string& packId);
    static float DownloadProgress(const std::string& packId);  // -1: none runs
    // Whether there was one; its sounds and pictures are forgotten, too. Ends its download.
    static void Delete(const std::string& packId, const Callback<void(bool)>& completed);
    static bool Rescan();  // whether the installed folders have changed

private:
    struct BrowsePack;
    struct BrowsePayload;
    struct PackClip;
    struct PackSnapshot;
    struct PackPayload;

    void OnSingletonAwake() override;
    static void OnFeatureChanged();
    static Ref<VoicyLibrary> Open();  // none while the feature is closed or the program quits

    void SetAvailable(bool isAvailable);
    void Remember(const std::string& packId, const std::string& name);
    std::vector<WorkshopEntry> Convert(const std::vector<BrowsePack>& packs);
    Routine<> BrowseRoutine(std::string search, int number, PageCallback completed, bool recent);
    Routine<> CardsRoutine(std::vector<std::string> packIds, EntriesCallback completed);
    Routine<> NameRoutine(std::string packId);

    static void ReportSound(const char* action, const SoundThemeRef& pack, const SoundReferenceRef& sound);
    static void Report(const std::string& action, const std::string& packId, const std::string& clipId);
    Routine<> ReportRoutine(std::string action, std::string packId, std::string clipId);

    Routine<> InstallRoutine(PackArrivalRef arrival);
    Routine<std::string> Fill(PackArrivalRef arrival, Path staging);
    enum class Got : std::uint8_t { Sound, Nothing, CutOff };
    Routine<Got> FetchSound(PackArrivalRef arrival, std::string url, Path destination);
    Routine<std::string> FetchPicture(PackArrivalRef arrival, std::string url, Path folder, std::string name);
    Routine<VoicyMediaCache::Fetched> FetchMedia(PackArrivalRef arrival, std::string url, std::string extension,
                                                 std::string problem);
    bool ScanFolders();
    void NotifyChange();

    bool relayAvailable = true;  // as it said last
    std::map<std::string, std::string> names;
    std::set<std::string> asked;  // packs whose names were requested
    std::vector<std::string> installedFolders;
    bool scanned = false;
    PackArrivals* progress = nullptr;
};

}  // namespace tovrik
