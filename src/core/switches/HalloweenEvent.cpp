#include "core/switches/HalloweenEvent.h"

#include <algorithm>

#include "core/session/GameSession.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/SeededRandom.h"
#include "engine/base/Text.h"
#include "gameplay/TableSettings.h"
#include "networking/MatchState.h"
#include "themes/ThemeCatalog.h"
#include "themes/ThemeCategories.h"

namespace tovrik {

namespace {

double Now() { return world ? world->realTime : 0; }

}  // namespace

bool HalloweenEvent::Active() { return end >= 0 && Now() < end; }
float HalloweenEvent::SecondsLeft() { return Active() ? static_cast<float>(end - Now()) : 0; }

bool HalloweenEvent::IsNight() {
    return forced ? *forced : MatchStateProvider::ValueOr(&IMatchState::Halloween, localNight);
}

float HalloweenEvent::ParseNumber(std::string_view raw, float fallback) {
    return ParseFloat(Trim(Trim(raw), "\"")).value_or(fallback);
}

void HalloweenEvent::Apply(std::string_view rawSeconds, std::string_view rawRate) {
    const bool wasActive = Active();
    const float seconds = ParseNumber(rawSeconds, 0);
    end = seconds > 0 ? Now() + seconds : Closed;
    rate = RoundToInt(std::clamp(ParseNumber(rawRate, DefaultRate), 0.0F, 100.0F));
    if (Active() == wasActive) return;
    Log::Info(wasActive ? "[Halloween] Evenement ferme."
                        : Format("[Halloween] Evenement ouvert : {0:0.#} h restantes, {1} % des parties.",
                                 seconds / 3600, rate));
    Changed.Raise();
}

bool HalloweenEvent::Roll() {
    const bool isAllowed = TableSettings::HalloweenEnabled(), isOpen = Active();
    const std::string pack = isAllowed && isOpen && !forced ? SelectedHalloweenPack() : "";
    localNight = forced ? *forced : isAllowed && isOpen && (!pack.empty() || Chance::Range(0, 100) < rate);

    const std::string reason = forced          ? " (force par l'editeur)."
                               : !isOpen       ? " (hors evenement)."
                               : !isAllowed    ? " (coupe par la regle de table)."
                               : !pack.empty() ? " (pack Halloween selectionne : " + pack + ")."
                                               : Format(" ({0} %).", rate);
    Log::Info("[Halloween] Tirage de la partie : " + std::string(localNight ? "NUIT D'HALLOWEEN" : "partie normale") +
              reason);
    return localNight;
}

void HalloweenEvent::Follow() { localNight = IsNight(); }

std::string HalloweenEvent::SelectedHalloweenPack() {
    const auto& categories = ThemeCategories::All();
    const auto category = std::ranges::find_if(
        categories, [](const ThemeCategory& one) { return EqualsIgnoreCase(one.slug, CategorySlug); });
    if (category == categories.end() || category->ids.empty() || !GameSession::Exists()) return {};
    for (const std::string& themeId : GameSession::Instance()->SelectedThemeIds()) {
        const SoundThemeRef theme = ThemeCatalog::Find(themeId);
        std::string workshopId = theme ? theme->WorkshopId() : "";
        if (workshopId.empty() && themeId.starts_with(VoicyPrefix)) workshopId = themeId.substr(VoicyPrefix.size());
        if (!workshopId.empty() && std::ranges::find(category->ids, workshopId) != category->ids.end()) return themeId;
    }
    return {};
}

void HalloweenEvent::ForceForTesting(std::optional<bool> night) {
    forced = night;
    Log::Info(std::string("[Halloween] Forcage : ") +
              (!night   ? "aucun (tirage normal)"
               : *night ? "toujours la nuit"
                        : "jamais") +
              ".");
}

void HalloweenEvent::ResetState() {
    end = Closed;
    rate = DefaultRate;
    localNight = false;
    forced.reset();
    Changed.Clear();
}

}  // namespace tovrik
