/*
 * Keeps the chosen language's code in the settings and turns it into one of the available locales.
 * Install puts a selector for it among the startup selectors, which Locales::Initialise asks in
 * order. Restore is the second way in: it applies a saved code afterwards if the startup selection
 * came out differently. Both end in Resolve, which tries the saved code, then the device's
 * language, then English.
 */
#include "localization/LanguagePreference.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/device/Device.h"
#include "localization/Localized.h"

namespace tovrik {

namespace {

constexpr std::string_view Key = "tovrik.language";

// "pt" of "pt-BR"; a hyphen in first place cuts nothing.
std::string_view LanguageOf(std::string_view code) {
    const std::size_t hyphen = code.find('-');
    return hyphen == 0 ? code : code.substr(0, hyphen);
}

Subscription& Restoring() {
    // Static, so that the subscription outlives the call to Restore that sets it up.
    static Subscription waiting;
    return waiting;
}

}  // namespace

std::string LanguagePreference::Saved() { return Settings::GetText(Key); }

void LanguagePreference::SetSaved(std::string_view code) {
    Settings::SetText(Key, code);
    Settings::Save();
}

void LanguagePreference::Forget() {
    Settings::Delete(Key);
    Settings::Save();
}

void LanguagePreference::Install() {
    if (Locales::Available().empty()) {
        Log::Warning("[Localisation] Aucun asset de reglages : lancer TOVRIK/Localisation/Installer les langues.");
        return;
    }
    auto& selectors = Locales::StartupSelectors();
    // Removing earlier ones first keeps a repeated Install from adding a second selector; empty
    // entries go too.
    std::erase_if(selectors, [](const auto& s) { return !s || dynamic_cast<SavedLocaleSelector*>(s.get()); });
    // A language forced on the command line comes first, the saved one before all others.
    const auto isForced = [](const auto& s) { return dynamic_cast<CommandLineLocaleSelector*>(s.get()) != nullptr; };
    const auto lastForced = std::find_if(selectors.rbegin(), selectors.rend(), isForced);
    // base() points just past the last forced selector: A, forced, B becomes A, forced, saved, B.
    // Without a forced one it is the beginning.
    selectors.insert(lastForced.base(), std::make_shared<SavedLocaleSelector>());
}

void LanguagePreference::Restore() {
    // An argument that matches no available language gives null here and doesn't count as forced.
    const bool isForced = CommandLineLocaleSelector().GetStartupLocale(Locales::Available()) != nullptr;
    if (Saved().empty() || isForced) return;
    if (Locales::IsInitialised())
        Apply();
    else
        Restoring() = Locales::Initialised.On([] { Apply(); });
}

void LanguagePreference::Choose(const Locale* locale) {
    if (!locale) return;
    SetSaved(locale->code);
    Localized::Select(locale);
}

void LanguagePreference::Apply() {
    if (Locales::Available().empty()) {
        Log::Warning("[Localisation] Aucune langue disponible : lancer TOVRIK/Localisation/Installer les langues.");
        return;
    }
    const Locale* locale = Resolve(Locales::Available());
    if (!locale || locale == Locales::Selected()) return;
    Log::Warning("[Localisation] Langue posee apres coup (" + locale->code +
                 ") : le selecteur de demarrage n'a pas ete consulte.");
    Locales::Select(locale);
}

const Locale* LanguagePreference::Resolve(const std::vector<Locale>& locales) {
    const Locale* saved = Find(locales, Saved());
    return saved ? saved : Find(locales, SystemLanguage{Device().Language()});
}

const Locale* LanguagePreference::Find(const std::vector<Locale>& locales, std::string_view code) {
    if (code.empty()) return nullptr;
    // The whole code is tried first, and the region is dropped only if that fails: without an
    // entry of its own, "pt-BR" finds the first one whose language is "pt".
    auto found = std::ranges::find(locales, code, &Locale::code);
    if (found == locales.end())
        found = std::ranges::find(locales, LanguageOf(code), [](const Locale& l) { return LanguageOf(l.code); });
    return found == locales.end() ? nullptr : &*found;
}

const Locale* LanguagePreference::Find(const std::vector<Locale>& locales, const SystemLanguage& language) {
    const auto found = std::ranges::find(locales, Iso(language), [](const Locale& l) { return LanguageOf(l.code); });
    return found == locales.end() ? nullptr : &*found;
}

std::string_view LanguagePreference::Iso(const SystemLanguage& language) {
    // Looks among all available languages, whatever list the caller searches. "zh-Hant" gives "zh"
    // if that is there, and the returned view points into that entry's code.
    const Locale* own = Find(Locales::Available(), LanguageOf(language.code));
    return own ? LanguageOf(own->code) : "en";
}

}  // namespace tovrik
