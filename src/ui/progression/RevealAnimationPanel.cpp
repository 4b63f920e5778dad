#include "ui/progression/RevealAnimationPanel.h"

#include "engine/base/Log.h"
#include "ui/progression/CharacterCarousel.h"

namespace tovrik {

RevealAnimationPanel::RevealAnimationPanel()
    : EffectPicker(SortingOrder,
                   {.title = "reveal.title", .intro = "reveal.intro", .icon = "Spotlight", .colour = Look::Sky},
                   "reveal.locked") {}

void RevealAnimationPanel::Preview(int index) {
    CharacterCarousel::PreviewReveal(RevealAnimationCatalog::Instance()->At(index));
}

// For whoever wonders why an animation that was bought can't be chosen.
void RevealAnimationPanel::LogOwned() const {
    const RevealAnimationCatalog* reveals = RevealAnimationCatalog::Instance();
    if (!reveals || reveals->Count() == 0) return;
    const std::string prefix = RokiBucks::Key(ItemType(), "");
    std::string report = std::string("[Reveal] Ouverture du choix. Inventaire recu : ") +
                         (RokiBucks::Resolved() ? "oui" : "PAS ENCORE") +
                         Format(", {0} article(s).", RokiBucks::Owned().size());
    for (int i = 0; i < reveals->Count(); ++i)
        report += "\n  " + prefix + reveals->IdAt(i) + " : " + (reveals->IsUnlocked(i) ? "ouverte" : "cadenassee");
    std::vector<std::string> unknown;
    for (const std::string& key : RokiBucks::Owned()) {
        if (!key.starts_with(prefix)) continue;
        report += "\n  en inventaire : " + key;
        if (!reveals->EntryFor(key.substr(prefix.size()))) unknown.push_back(key);
    }
    Log::Info(report);
    for (const std::string& key : unknown)
        Log::Warning("[Reveal] '" + key +
                     "' est possede par ce compte mais ne correspond a AUCUNE entree du catalogue : le joueur ne peut "
                     "pas le porter. Un RewardId a ete renomme apres coup — remettre celui que la base designe dans "
                     "Resources/RevealAnimations.");
}

RevealAnimationButton::RevealAnimationButton(Button* button)
    : CosmeticButton(button, {.open = &RevealAnimationPanel::Show,
                              .hasChoice = [] { return RevealAnimationPanel::Count() > 0; },
                              .countUnseen = &RevealAnimationsSeen::UnseenCount,
                              .seen = &RevealAnimationsSeen::Changed}) {}

}  // namespace tovrik
