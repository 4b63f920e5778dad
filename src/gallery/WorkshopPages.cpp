// The pack browser: `gallery Workshop` has a made-up workshop in which everything can be pressed, `gallery Workshop
// admin` shows it as an administrator sees it. `gallery --backend ADDRESS Workshop` browses what that backend offers.
#include <algorithm>

#include "backend/MobileIdentity.h"
#include "core/Deployment.h"
#include "core/switches/AdminAccess.h"
#include "engine/base/Resources.h"
#include "engine/base/Text.h"
#include "engine/device/AppPlatform.h"
#include "gallery/MenuScenePage.h"
#include "gallery/Pages.h"
#include "gallery/SampleTexts.h"
#include "networking/EmptyWorkshop.h"
#include "themes/HttpWorkshopService.h"
#include "themes/ThemeCategories.h"
#include "themes/VoicyLibrary.h"
#include "themes/WorkshopPreviews.h"
#include "ui/themes/ThemePinPanel.h"
#include "ui/themes/WorkshopBrowserPanel.h"

namespace tovrik {

namespace {

constexpr const char* Titles[] = {
    "Farmyard Choir",   "Kitchen disasters", "Die lautesten Haustiere der ganzen Nachbarschaft",
    "動物の鳴きまね",   "أصوات من السوق",    "<b>Marks</b> are <size=90>drawn",
    "Robots\nat lunch", "Spooky hallway"};
constexpr const char* Makers[] = {"Captain Moo",     "Zoé",       "dino_dan", "ペンギン", "محمد",
                                  "<color=red>Anna", "Señor Mago"};

std::string MakerOf(std::uint64_t id) { return Makers[id % std::size(Makers)]; }

// 1200 packs, of which one can fetch and search.
class SampleWorkshop final : public Component, public EmptyWorkshop {
public:
    void Created() override {
        WorkshopServices::Set(this);
        std::vector<Path> pictures;
        const Path portraits = Resources::Find("Portraits/Tilda", {".png"}).value_or("").parent_path();
        for (const Path& file : Files::List(portraits))
            if (file.extension() == ".png") pictures.push_back(file);
        std::ranges::sort(pictures);
        for (std::size_t i = 0; i < pictures.size(); ++i)
            WorkshopPreviews::Keep("sample://" + std::to_string(i),
                                   SharedPicture::FromFile(pictures[i], WorkshopPreviews::MostSide));
        const std::int64_t now = Clock::UtcNow().UnixSeconds(), day = 86'400;
        for (std::uint32_t i = 0; i < 1200; ++i)
            packs.push_back(
                {.id = i % 9 == 5 ? "77" + std::to_string(1'000'000'000 + i) : std::to_string(3'200'000'000 + i),
                 .title = Titles[i % std::size(Titles)],
                 .authorId = i + 1,
                 .sizeBytes = 900'000 + 37'000 * std::int64_t(i),
                 .soundCount = int(6 + i % 9),
                 .installed = i % 6 == 3,
                 .subscriptions = 2'500'000 / (i + 1),
                 .previewUrl = "sample://" + std::to_string(i % pictures.size()),
                 .publishedAt = std::uint32_t(now - (i % 7 == 1 ? 1 : 40) * day),
                 .updatedAt = std::uint32_t(now - (i % 7 == 1 || i % 7 == 4 ? 1 : 40) * day)});
    }
    void Frame() override {
        for (auto& [id, progress] : loading) progress = std::min(progress + world->delta / 4, 1.0);
    }
    void Download(const std::string& id) override { loading.emplace(id, 0); }
    bool IsDownloading(const std::string& id) override { return loading.contains(id) && loading[id] < 1; }
    float DownloadProgress(const std::string& id) override { return IsDownloading(id) ? float(loading[id]) : -1; }
    bool IsInstalled(const std::string& id) override {
        const auto pack = std::ranges::find(packs, id, &WorkshopEntry::id);
        return (pack != packs.end() && pack->installed) || (loading.contains(id) && loading[id] >= 1);
    }
    void Browse(const std::string& search, WorkshopSort, int page,
                Callback<void(const WorkshopPage&)> completed) override {
        std::vector<WorkshopEntry> found;
        std::ranges::copy_if(packs, std::back_inserter(found), [&](const WorkshopEntry& pack) {
            return ToLower(pack.title).find(ToLower(search)) != std::string::npos;
        });
        const int total = int(found.size());
        found.erase(found.begin(), found.begin() + std::min(total, (page - 1) * WorkshopPage::Size));
        found.resize(std::min<std::size_t>(found.size(), WorkshopPage::Size));
        Answer(completed, WorkshopPage(found, total, page));
    }
    void BrowseItems(const std::vector<std::string>& ids, EntriesCallback completed) override {
        std::vector<WorkshopEntry> found;
        for (const std::string& id : ids)
            if (const auto pack = std::ranges::find(packs, id, &WorkshopEntry::id); pack != packs.end())
                found.push_back(*pack);
        Answer(completed, found);
    }
    void BrowseMine(EntriesCallback completed) override { Answer(completed, std::vector<WorkshopEntry>()); }
    void BrowseByCreator(std::uint64_t id, EntriesCallback completed) override {
        std::vector<WorkshopEntry> found;
        std::ranges::copy_if(packs, std::back_inserter(found),
                             [&](const WorkshopEntry& pack) { return MakerOf(pack.authorId) == MakerOf(id); });
        Answer(completed, found);
    }
    void BrowseCreators(Callback<void(const std::vector<WorkshopCreator>&)> completed) override {
        std::vector<WorkshopCreator> ranking;
        for (std::uint64_t i = 1; i <= std::size(Makers); ++i)
            ranking.push_back({.steamId = i,
                               .name = MakerOf(i),
                               .packs = int(180 / i),
                               .subscriptions = 4'000'000 / i,
                               .previewUrl = "sample://" + std::to_string(i)});
        Answer(completed, ranking);
    }
    std::string CreatorName(std::uint64_t id) override { return MakerOf(id); }

    std::vector<WorkshopEntry> packs;

private:
    template <class Call, class T> void Answer(const Call& completed, const T& answer) {
        AfterReal(0.25, [completed, answer] { completed(answer); });
    }
    std::map<std::string, double> loading;
};

void OpenSamples(Node* scene) {
    AppPlatform::IsMobile = false;  // makers and one's own packs, too
    const auto& packs = scene->AddChild("Workshop")->Add<SampleWorkshop>()->packs;
    std::vector<std::string> ids(130);
    for (std::size_t i = 0; i < ids.size(); ++i) ids[i] = packs[i * 3].id;
    std::vector<ThemeCategory> categories;
    for (const char* name : {"Animals", "Halloween", "Musik & Instrumente", "أصوات مضحكة", "Movies", "Machines"})
        categories.push_back(
            {.id = int(categories.size()) + 1, .slug = name, .defaultName = name, .ids = ids, .names = {}});
    ThemeCategories::Simulate(std::move(categories));
}

void BuildWorkshopPage(Node* scene) {
    LoadSampleTexts();
    BuildMenuScenePage(scene);
    if (Deployment::Current().backendBaseUrl.empty()) {
        OpenSamples(scene);
    } else {
        VoicyLibrary::Install();
        HttpWorkshopService::Install();
        MobileIdentity::Install();  // the backend asks who pins
        VoicyFeature::Apply(true);
    }
    if (!GalleryArguments.empty() && GalleryArguments[0] == "admin") AdminAccess::Settle(AdminAccess::Full, "gallery");
    WorkshopBrowserPanel::Show();
}

void BuildPinPackPage(Node*) {
    LoadSampleTexts();
    ThemePinPanel::Ask(Titles[2],
                       {{"Popular packs", false}, {"Animals", true}, {"Halloween [PC]", false}, {"أصوات مضحكة", true}},
                       1, {});
}

}  // namespace

std::vector<GalleryPage> WorkshopPages() {
    return {
        {"Workshop", BuildWorkshopPage, 2, 1},
        {"PinPack", BuildPinPackPage, 1.2},
    };
}

}  // namespace tovrik
