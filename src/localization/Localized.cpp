#include "localization/Localized.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/interface/Label.h"
#include "localization/ArabicText.h"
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

const Locale& Language() {
    static const Locale none;
    const Locale* locale = Locales::Selected();
    return locale ? *locale : none;
}

// The values with marks round those names that need them; `names` holds these. Empty when none does.
std::vector<FormatValue> Embed(std::span<const FormatValue> values, std::vector<std::string>& names) {
    std::vector<FormatValue> embedded;
    for (std::size_t i = 0; i < values.size(); ++i) {
        if (values[i].kind != FormatValue::Kind::Text) continue;
        std::optional<std::string> name = ArabicText::Embedded(values[i].text, Language().isRightToLeft);
        if (!name) continue;
        if (embedded.empty()) embedded.assign(values.begin(), values.end());
        names.reserve(values.size());  // they stay where they are
        embedded[i].text = names.emplace_back(std::move(*name));
    }
    return embedded;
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
    std::vector<std::string> names;
    const std::vector<FormatValue> embedded = Embed(values, names);
    if (!embedded.empty()) values = embedded;
    const std::string pattern = Get(key);
    std::string text;
    if (!TryFormat(text, pattern, values, Numbers()))
        Log::Warning("[Localisation] Trous incompatibles dans '" + std::string(key) + "' : \"" + pattern + "\".");
    return Line(std::move(text));
}

std::string Localized::FormatNumbers(std::string_view pattern, std::span<const FormatValue> values) {
    std::string text;
    TryFormat(text, pattern, values, Numbers());
    return text;
}

std::string Localized::List(const std::vector<std::string>& names) { return Join(names, Language().listComma); }

std::string Localized::Line(std::string pieces) {
    return ArabicText::Directed(std::move(pieces), Language().isRightToLeft);
}

const Locale* Localized::Current() { return Locales::Selected(); }

const NumberRules& Localized::Numbers() { return Language().numbers; }

void Localized::Select(const Locale* locale) { Locales::Select(locale); }

void Localized::ResetState() {
    Now() = {};
    LocaleChanged.Clear();
    Locales::ResetState();
    StringTables::ResetState();
}

}  // namespace tovrik
