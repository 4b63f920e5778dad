// The tabs of the pack browser: which there are, and which one is chosen.
#include "ui/themes/WorkshopBrowserPanel.h"

#include <algorithm>

#include "core/switches/AdminAccess.h"
#include "core/switches/DailyThemes.h"
#include "engine/base/Format.h"
#include "engine/device/AppPlatform.h"
#include "localization/Localized.h"
#include "themes/PackName.h"
#include "themes/ThemeCategories.h"
#include "themes/VoicyLibrary.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

// Administrators see empty ones, too, so that they can fill them.
static bool HasTab(const ThemeCategory& category) {
    return category.ShownHere() && (AdminAccess::IsFullAdmin() || !category.ShownIds().empty());
}

std::string WorkshopBrowserPanel::WantedTabs() const {
    std::string all = ToText(DailyThemes::Available() ? DailyThemes::Unseen() : -1);
    if (VoicyLibrary::Available()) all += VoicyLibrary::Author;
    for (const ThemeCategory& category : ThemeCategories::ShownHere())
        if (HasTab(category)) all += "\n" + ToText(category.id) + category.slug + "\n" + category.DisplayName();
    return all;
}

// Only when they change: a finger may lie on one.
void WorkshopBrowserPanel::RebuildTabs() {
    std::string wanted = WantedTabs();
    if (shownTabs == wanted) return RefreshTabs();
    shownTabs = std::move(wanted);
    const WorkshopTabStrip& strip = *browser.tabs;
    strip.Clear();
    tabs.clear();
    const auto add = [&](const char* name, const std::string& text, const char* icon, Tab tab,
                         std::function<void()> open) {
        tab.button = strip.AddTab(name, text, icon, std::move(open));
        tabs.push_back(tab);
        return tab.button;
    };
    using enum BrowserView;
    if (DailyThemes::Available()) {
        Button* daily = add("Daily", Localized::Get("lobby.tabDaily"), "Calendar", {.view = Daily},
                            [this] { ShowDailySelection(); });
        auto badge = Kit::AddBadge(daily, DailyThemes::Unseen())->rect->Parent()->Edit();
        badge->ignoreLayout = true;
        badge->at.scale = {0.8f, 0.8f};
    }
    add("Popular", Localized::Get("lobby.tabPopular"), "Star", {.view = Sorted, .sort = WorkshopSort::Popular},
        [this] { ShowPopular(); });
    add("Recent", Localized::Get("lobby.tabRecent"), "Bolt", {.view = Sorted, .sort = WorkshopSort::Recent},
        [this] { ShowRecent(); });
    if (!AppPlatform::IsMobile)
        add("Creators", Localized::Get("lobby.tabCreators"), "Crown", {.view = Creators},
            [this] { ShowTopCreators(); });
    if (VoicyLibrary::Available())
        add("Voicy", VoicyLibrary::Author, "Voicy", {.view = Voicy}, [this] { ShowVoicy(); });
    for (const ThemeCategory& category : ThemeCategories::ShownHere())
        if (HasTab(category))
            add(("CategoryTab_" + category.slug).c_str(), PackName::OneLine(category.DisplayName()), "",
                {.view = Category, .category = category.id}, [this, id = category.id] { ShowCategory(id); });
    if (!AppPlatform::IsMobile) {
        strip.AddGap();
        add("Mine", Localized::Get("lobby.tabMine"), "Edit", {.view = Mine}, [this] { ShowMine(); });
    }
    RefreshTabs();
}

// Searches and the packs of one maker belong to no tab.
void WorkshopBrowserPanel::RefreshTabs() {
    const auto chosen = std::ranges::find_if(tabs, [this](const Tab& tab) {
        return tab.view == view && (view != BrowserView::Sorted || tab.sort == sort) &&
               (view != BrowserView::Category || tab.category == currentCategoryId);
    });
    browser.tabs->Select(chosen == tabs.end() ? nullptr : chosen->button);
    if (!tabs.empty() && tabs.front().view == BrowserView::Daily && DailyThemes::Unseen() == 0)
        tabs.front().button->node->Child("Badge")->SetActive(false);
}

void WorkshopBrowserPanel::OnVoicyAvailability() {
    RebuildTabs();
    if (view == BrowserView::Voicy && !VoicyLibrary::Available()) ShowPopular();
}

void WorkshopBrowserPanel::OnDailyThemesChanged() {
    RebuildTabs();
    if (TryPendingOpening(false)) return;
    if (view == BrowserView::Daily && askedIds != DailyThemes::Ids()) ShowDailySelection();
}

void WorkshopBrowserPanel::OnCategoriesChanged() {
    RebuildTabs();
    if (TryPendingOpening(true) || view != BrowserView::Category) return;
    const ThemeCategory* category = ThemeCategories::Find(currentCategoryId);
    if (!category || !HasTab(*category)) return ShowPopular();
    if (askedIds != category->ShownIds()) ShowCategory(currentCategoryId);
}

}  // namespace tovrik
