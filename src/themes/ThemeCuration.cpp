#include "themes/ThemeCuration.h"

#include "backend/TovrikBackend.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "themes/ThemeCategories.h"
#include "themes/ThemeStats.h"

namespace tovrik {

static constexpr const char* NoAdmin = " : le serveur ne reconnait pas ce compte comme administrateur complet.";

void ThemeCuration::TogglePin(const std::string& itemId) {
    const Ref<TovrikBackend> backend = TovrikBackend::Instance();
    if (!backend) return;
    const bool isPinned = !ThemeStats::IsPinned(itemId);
    ThemeStats::SetPinnedLocally(itemId, isPinned);
    backend->PinTheme(itemId, isPinned, [itemId, isPinned](bool isAccepted) {
        if (isAccepted) return;
        Log::Warning("[Atelier] Epinglage refuse pour l'item " + itemId + NoAdmin);
        ThemeStats::SetPinnedLocally(itemId, !isPinned);
        ThemeStats::Refresh(true);  // perhaps only the answer was lost
    });
}

void ThemeCuration::ToggleCategoryPin(int categoryId, const std::string& itemId) {
    const Ref<TovrikBackend> backend = TovrikBackend::Instance();
    if (!backend) return;
    const bool isPinned = !ThemeCategories::IsPinnedIn(categoryId, itemId);
    ThemeCategories::SetPinnedLocally(categoryId, itemId, isPinned);
    backend->PinThemeInCategory(categoryId, itemId, isPinned, [categoryId, itemId, isPinned](bool isAccepted) {
        if (isAccepted) return;
        Log::Warning(Format("[Atelier] Epinglage en categorie {0} refuse pour l'item ", categoryId) + itemId +
                     " : compte sans droit de moderation, ou categorie supprimee.");
        ThemeCategories::SetPinnedLocally(categoryId, itemId, !isPinned);
        ThemeCategories::Refresh(true);
    });
}

void ThemeCuration::ToggleHidden(const std::string& itemId) {
    const Ref<TovrikBackend> backend = TovrikBackend::Instance();
    if (!backend) return;
    const ThemeStats::Entry before = ThemeStats::For(itemId);
    const bool onPhones = !before.hidden && !before.hiddenMobile, everywhere = !before.hidden && before.hiddenMobile;
    ThemeStats::SetHiddenLocally(itemId, everywhere, onPhones);
    backend->HideTheme(itemId, everywhere, onPhones, [itemId, before](bool isAccepted) {
        if (isAccepted) return;
        Log::Warning("[Atelier] Masquage refuse pour l'item " + itemId + NoAdmin);
        ThemeStats::SetHiddenLocally(itemId, before.hidden, before.hiddenMobile);
        ThemeStats::Refresh(true);
    });
}

const char* ThemeCuration::HideCaption(const std::string& itemId) {
    const ThemeStats::Entry now = ThemeStats::For(itemId);
    return now.hidden ? "lobby.unhide" : now.hiddenMobile ? "lobby.hide" : "lobby.hideMobile";
}

}  // namespace tovrik
