/*
 * Holds the game's languages, the selected one and the selectors that choose it at launch. Known
 * lists the languages with their number rules, Available narrows them once to those with a string
 * table, and Initialise picks one from there. All of this state lives in one static State.
 * Pointers from Find point into its list, so replacing the list invalidates them.
 */
#include "localization/Locales.h"

#include <algorithm>
#include <optional>

#include "engine/base/Resources.h"
#include "engine/device/Application.h"
#include "localization/LanguagePreference.h"
#include "localization/Localized.h"
#include "localization/StringTables.h"

namespace tovrik {

namespace {

// Which of a word's forms stands beside a number. English, German, Spanish and Portuguese have one for 1 and another
// for all others; French counts none like 1.
int FrenchForm(std::uint64_t count) { return count < 2 ? 0 : 1; }

// For 1; for 2 to 4, 22 to 24 and so on; for all others.
int PolishForm(std::uint64_t count) {
    const std::uint64_t last = count % 10, lastTwo = count % 100;
    // 12 to 14 are the exception: 22 gives form 1, but 12 and 112 give form 2.
    return count == 1 ? 0 : last >= 2 && last <= 4 && (lastTwo < 12 || lastTwo > 14) ? 1 : 2;
}

// For 1; for 2; for 3 to 10; for 11 to 99; for none and full hundreds. What exceeds a hundred counts by its rest.
int ArabicForm(std::uint64_t count) {
    const std::uint64_t rest = count % 100;
    // 1 and 2 are matched by the whole count, so 102, with rest 2, gives form 4 like 0 and 100;
    // 103 gives form 2 and 111 gives form 3.
    return count == 1 || count == 2 ? int(count) - 1 : rest < 3 ? 4 : rest <= 10 ? 2 : 3;
}

int OnlyForm(std::uint64_t) { return 0; }

const std::vector<Locale>& Known() {
    constexpr std::string_view space = "\u00A0";  // where no line breaks
    static const std::vector<Locale> known = {
        {"en", "English"},
        {"fr", "Français", false, {",", space, FrenchForm}},
        {"de", "Deutsch", false, {",", "."}},
        {"es", "Español", false, {",", "."}},
        {"pt", "Português", false, {",", "."}},
        {"pl", "Polski", false, {",", space, PolishForm}},
        {"ar", "العربية", true, {".", ",", ArabicForm}, "، "},
        {"zh", "中文", false, {".", ",", OnlyForm}, "、"},
        {"ja", "日本語", false, {".", ",", OnlyForm}, "、"},
    };
    return known;
}

std::vector<Locale> WithTexts() {
    const std::vector<std::string> tables = Resources::All(StringTables::Folder, {".json"});
    std::vector<Locale> found;
    // Keeps the order of Known, so English comes first if it has texts, and is then the last
    // resort in Initialise.
    std::ranges::copy_if(Known(), std::back_inserter(found), [&](const Locale& locale) {
        return std::ranges::find(tables, StringTables::PathOf(locale.code)) != tables.end();
    });
    return found;
}

struct State {
    std::optional<std::vector<Locale>> available;
    std::vector<std::shared_ptr<IStartupLocaleSelector>> selectors = {std::make_shared<CommandLineLocaleSelector>()};
    const Locale* selected = nullptr;
    bool isInitialised = false;
};

State& Current() {
    static State state;
    return state;
}

}  // namespace

const Locale* CommandLineLocaleSelector::GetStartupLocale(const std::vector<Locale>& available) {
    return LanguagePreference::Find(available, Application::ArgumentAfter("--language"));
}

const std::vector<Locale>& Locales::Available() {
    State& state = Current();
    if (!state.available) state.available = WithTexts();
    return *state.available;
}

const Locale* Locales::Find(std::string_view code) {
    const auto found = std::ranges::find(Available(), code, &Locale::code);
    return found == Available().end() ? nullptr : &*found;
}

std::vector<std::shared_ptr<IStartupLocaleSelector>>& Locales::StartupSelectors() { return Current().selectors; }

void Locales::Initialise() {
    State& state = Current();
    if (state.isInitialised) return;
    Localized::Follow();
    // The first selector that gives a language wins and later ones aren't asked; a language
    // selected before this call stays.
    for (const auto& selector : state.selectors) {
        if (selector && !state.selected) state.selected = selector->GetStartupLocale(Available());
    }
    if (!state.selected && !Available().empty()) state.selected = &Available().front();
    // Set before the event, so that whoever listens already finds the languages initialised.
    state.isInitialised = true;
    Initialised.Raise();
}

bool Locales::IsInitialised() { return Current().isInitialised; }

const Locale* Locales::Selected() { return Current().selected; }

void Locales::Select(const Locale* locale) {
    if (!locale || locale == Current().selected) return;
    Current().selected = locale;
    SelectedChanged.Raise();
}

void Locales::SetAvailable(std::vector<Locale> locales) {
    Current().available = std::move(locales);
    // The old selection may point into the replaced list. No event is raised, and Initialise won't
    // choose anew once it has run.
    Current().selected = nullptr;
}

void Locales::ResetState() {
    // Leaves just the command-line selector, so LanguagePreference::Install has to run again for
    // the saved language's selector to be asked.
    Current() = {};
    Initialised.Clear();
    SelectedChanged.Clear();
}

}  // namespace tovrik
