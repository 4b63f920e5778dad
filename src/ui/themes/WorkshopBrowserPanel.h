// The browser of published sound packs, above the lobby: what is popular, new, picked for the day, of a category, of
// one maker or of the outside sound service. Its cards fetch packs by PackDownloads.
//     WorkshopBrowserPanel::Show();
#pragma once
#include <deque>
#include <string>
#include <vector>

#include "engine/scene/Newest.h"
#include "networking/WorkshopService.h"
#include "ui/themes/WorkshopBrowserLayout.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class LoadingRing;
class WorkshopCardUI;

enum class BrowserView : std::uint8_t { Sorted, Daily, Search, Mine, Creators, Creator, Voicy, Category };

class WorkshopBrowserPanel final : public OverlayPanel<WorkshopBrowserPanel> {
public:
    static constexpr int SortingOrder = 1100;
    static constexpr int CardsInView = 15;                  // come at once, the rest of a page in the next frames
    static constexpr int CardsAtOnce = WorkshopPage::Size;  // longer lists grow as one scrolls to their end

    WorkshopBrowserPanel()
        : OverlayPanel({.order = SortingOrder, .window = {1690, 980}, .fadeIn = 0.16, .closesOnSceneChange = true}) {}
    using OverlayPanel::Show;  // on the tab that the server wishes

    BrowserView View() const { return view; }
    void OpenOnTab(const std::string& tab);  // see BrowserTabs; the usual list where there is no such tab
    void ShowRecent() { SortBy(WorkshopSort::Recent); }
    void ShowPopular() { SortBy(WorkshopSort::Popular); }
    void SortBy(WorkshopSort order);
    void ShowVoicy();
    void ShowDailySelection();
    void ShowCategory(int categoryId);
    void ShowMine();
    void ShowTopCreators();
    void ShowCreator(std::uint64_t platformId, const std::string& name);

    void Search(const std::string& text);  // among the packs of Voicy while those are shown
    void SearchNow();
    std::string SearchText() const { return browser.search->Text(); }

    bool IsPaged() const;
    int PageCount() const { return WorkshopPage::CountFor(browserTotal); }
    void TurnPage(int step);

private:
    struct Tab {
        Button* button;
        BrowserView view;
        WorkshopSort sort;
        int category;
    };
    struct Card {
        WorkshopCardUI* ui;
        std::string key;      // the pack's or creator's id
        std::string picture;  // its address
    };

    void Build() override;
    void ShowTexts() override;
    void Opened() override;
    void Closed() override;
    void Frame() override;

    // ---- Questions and answers ----
    bool Enter(BrowserView next);  // answers to earlier questions are dropped; false: there is no workshop to ask
    void Query(const std::string& text, int page);
    void BrowseRecentWithVoicy();
    bool TryTab(const std::string& tab);
    bool TryPendingOpening(bool isCategory);
    void AskForCreators();
    void ShowEntries(const std::vector<WorkshopEntry>& entries);
    IWorkshopService::EntriesCallback ToEntries();

    // ---- Tabs ----
    std::string WantedTabs() const;  // what decides which there are, beside the language
    void RebuildTabs();
    void RefreshTabs();
    void OnVoicyAvailability();
    void OnDailyThemesChanged();
    void OnCategoriesChanged();

    // ---- Cards ----
    void Render(bool isNew);
    void ShowMessage(const std::string& text, bool isSearching = false);
    void ShowPager();
    std::string EmptyText() const;
    std::string CountText() const;
    int Listed() const;
    void ClearCards();
    void MoveCards();
    void PlaceCards(int count, bool isNew, int first = 0);  // those before the first stay as they are
    void GrowWhereScrolled();
    void ShowPack(Card& card, const WorkshopEntry& entry);
    void ShowMaker(Card& card, const WorkshopCreator& creator);
    void ShowCreatorLine(const Card& card, const WorkshopEntry& entry);
    void ShowDownload(const Card& card, const WorkshopEntry& entry) const;
    void ShowPicture(Card& card, const std::string& address);
    void OnDownload(const std::string& itemId);
    void OnInstalledChanged();
    void RefreshNames();
    void OpenPinPanel(const std::string& itemId, const std::string& packName) const;

    WorkshopBrowser browser{};
    LoadingRing* ring = nullptr;
    std::vector<Tab> tabs;
    std::string shownTabs;

    BrowserView view = BrowserView::Sorted;
    WorkshopSort sort = WorkshopSort::Popular;  // kept from one opening to the next
    int browserPage = 1, browserTotal = 0;
    int currentCategoryId = 0;
    std::string creatorName, searched;
    std::vector<std::string> askedIds;  // of the day's picks, or of the category
    std::string pendingOpening;         // a tab that the server has yet to tell about
    Newest questions;

    bool isAnswered = false, isReached = true;
    std::vector<WorkshopEntry> lastEntries, shown;  // as they came; in order and without hidden ones
    std::vector<WorkshopCreator> creators;          // the ranking; empty: not known yet
    bool creatorsLoading = false;

    std::vector<Card> cards;  // the first `placed` ones are seen
    int placed = 0;
    std::deque<std::string> wantedPictures;  // addresses, to be asked one after the other
    Subscription installedChanged, namesChanged;
};

// New packs of both services: after every third of the workshop comes one of Voicy's, and what is left at the end.
std::vector<WorkshopEntry> MixRecent(const std::vector<WorkshopEntry>& workshop,
                                     const std::vector<WorkshopEntry>& voicy);

}  // namespace tovrik
