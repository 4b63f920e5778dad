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

const std::vector<Locale>& Known() {
    static const std::vector<Locale> known = {
        {"en", "English"}, {"fr", "Français"},      {"de", "Deutsch"}, {"es", "Español"}, {"pt", "Português"},
        {"pl", "Polski"},  {"ar", "العربية", true}, {"zh", "中文"},    {"ja", "日本語"},
    };
    return known;
}

std::vector<Locale> WithTexts() {
    const std::vector<std::string> tables = Resources::All(StringTables::Folder, {".json"});
    std::vector<Locale> found;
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
    for (const auto& selector : state.selectors) {
        if (selector && !state.selected) state.selected = selector->GetStartupLocale(Available());
    }
    if (!state.selected && !Available().empty()) state.selected = &Available().front();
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
    Current().selected = nullptr;
}

void Locales::ResetState() {
    Current() = {};
    Initialised.Clear();
    SelectedChanged.Clear();
}

}  // namespace tovrik
