#include "localization/Localized.h"

#include "engine/base/Log.h"
#include "engine/interface/Label.h"
#include "localization/Locales.h"
#include "localization/StringTables.h"

namespace tovrik {

namespace {

struct State {
    StringTableRef table;                // of the selected language, once it has come
    const Locale* loadingFor = nullptr;  // whose table is on its way
    bool isHooked = false;
    Subscription selection, initialisation;
};

State& Now() {
    static State state;
    return state;
}

// The table of the selected language; while there is none, it is on its way.
const StringTable* Ready() {
    State& state = Now();
    const Locale* locale = Locales::Selected();
    if (state.table || !locale || state.loadingFor == locale) return state.table.get();
    state.loadingFor = locale;
    // Whoever asked gets a table that comes at once; only a later one is announced.
    auto isImmediate = std::make_shared<bool>(true);
    StringTables::Load(locale->code, [locale, isImmediate](StringTableRef loaded) {
        if (Now().loadingFor != locale) return;  // another language was selected meanwhile
        Now().loadingFor = nullptr;
        Now().table = std::move(loaded);
        if (Now().table && !*isImmediate) Localized::LocaleChanged.Raise();
    });
    *isImmediate = false;
    return state.table.get();
}

// Chinese and Japanese write the same letter in different forms.
void ChooseLetters() {
    const Locale* locale = Locales::Selected();
    Label::SetJapaneseForms(locale && locale->code == "ja");
}

}  // namespace

void Localized::Follow() {
    if (std::exchange(Now().isHooked, true)) return;
    Now().selection = Locales::SelectedChanged.On([] {
        ChooseLetters();
        Now().table = nullptr;
        Now().loadingFor = nullptr;
        Localized::LocaleChanged.Raise();
    });
    Now().initialisation = Locales::Initialised.On([] {
        ChooseLetters();
        Ready();
        Localized::LocaleChanged.Raise();
    });
}

bool Localized::TryGet(std::string_view key, std::string& value) {
    value.clear();
    if (key.empty()) return false;
    Follow();
    if (!Locales::IsInitialised()) return false;
    const StringTable* table = Ready();
    const std::string* text = table ? table->Find(key) : nullptr;
    if (text) value = *text;
    return !value.empty();
}

std::string Localized::Get(std::string_view key) {
    std::string text;
    return TryGet(key, text) ? text : std::string(key);
}

std::string Localized::FormatText(std::string_view key, std::span<const FormatValue> values) {
    return Fill(key, Get(key), values);
}

std::string Localized::Count(std::string_view key, int count) {
    std::string pattern = Get(key);
    const std::size_t first = pattern.find('|'), second = pattern.find('|', first + 1);
    if (first != pattern.npos && second != pattern.npos) {
        const bool isFew = count % 100 >= 3 && count % 100 <= 10;
        pattern = count == 2 ? pattern.substr(0, first)
                  : isFew    ? pattern.substr(first + 1, second - first - 1)
                             : pattern.substr(second + 1);
    }
    const FormatValue value(count);
    return Fill(key, pattern, {&value, 1});
}

std::string Localized::Fill(std::string_view key, const std::string& pattern, std::span<const FormatValue> values) {
    std::string text;
    if (!TryFormat(text, pattern, values))
        Log::Warning("[Localisation] Trous incompatibles dans '" + std::string(key) + "' : \"" + pattern + "\".");
    return text;
}

const Locale* Localized::Current() { return Locales::Selected(); }

void Localized::Select(const Locale* locale) { Locales::Select(locale); }

void Localized::ResetState() {
    Now() = {};
    LocaleChanged.Clear();
    Locales::ResetState();
    StringTables::ResetState();
}

}  // namespace tovrik
