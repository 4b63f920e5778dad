#include "ui/progression/AuraPanel.h"

#include "engine/base/DateTime.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "ui/progression/CharacterCarousel.h"

namespace tovrik {

AuraPanel::AuraPanel()
    : EffectPicker(SortingOrder,
                   {.title = "aura.title", .intro = "aura.intro", .icon = "Sparkles", .colour = Look::Grape},
                   "aura.locked") {}

void AuraPanel::Preview(int index) { CharacterCarousel::PreviewAura(AuraCatalog::Instance()->At(index)); }
void AuraPanel::EndPreview() { CharacterCarousel::PreviewAura(nullptr); }

// For whoever wonders why an aura that was bought can't be worn.
void AuraPanel::LogOwned() const {
    const AuraCatalog* auras = AuraCatalog::Instance();
    if (!auras || auras->Count() == 0)
        return Log::Info(
            "[Aura] Aucun catalogue installe : personne ne porte d'aura, et le panneau est vide. Deposer un asset a "
            "Resources/Auras.");
    const std::string prefix = RokiBucks::Key(ItemType(), "");
    std::vector<std::string> known, owned, all(RokiBucks::Owned().begin(), RokiBucks::Owned().end());
    for (const AuraEntry& aura : auras->Auras()) known.push_back(prefix + aura.Id());
    for (const std::string& key : all)
        if (key.starts_with(prefix)) owned.push_back(key);
    const std::vector<std::string> open = auras->UnlockedIds();
    const DateTime::Parts now = Clock::UtcNow().PlusSeconds(Clock::LocalOffsetMinutes() * 60).ToParts();
    Log::Info(Format("[Aura] {0:00}:{1:00}:{2:00}", now.hour, now.minute, now.second) +
              Format(" — {0} aura(s) ouverte(s) ", open.size()) + Format("sur {0} : ", auras->Count()) +
              Join(open, ", ") + ". Aura d'origine : '" + auras->DefaultId() +
              "'.\nLe catalogue cherche : " + Join(known, ", ") +
              "\nLe compte porte     : " + (owned.empty() ? "aucun article de type 'Aura'" : Join(owned, ", ")) +
              Format("\nInventaire complet ({0}) : ", all.size()) +
              (all.empty() ? "vide — le serveur n'a peut-etre pas encore repondu." : Join(all, ", ")));
}

AuraButton::AuraButton(Button* button)
    : CosmeticButton(button, {.open = &AuraPanel::Show,
                              .hasChoice = [] { return AuraPanel::Count() > 1; },
                              .countUnseen = &AurasSeen::UnseenCount,
                              .seen = &AurasSeen::Changed}) {}

void AuraButton::Created() {
    CosmeticButton::Created();
    if (AuraCatalog::Instance() && AuraPanel::Count() <= 1)
        Log::Info(Format("[Aura] Le catalogue ne porte que {0} entree(s) : le bouton ", AuraPanel::Count()) +
                  "reste masque tant qu'il n'y a pas de choix a offrir. Ajouter des auras dans Resources/Auras — EN "
                  "FIN DE LISTE.");
}

}  // namespace tovrik
