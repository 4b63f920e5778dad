// The player's choice of language: remembered, and selected before the first text is shown. Without a choice the
// device's language is taken, English if the game doesn't speak it.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "localization/Locales.h"

namespace tovrik {

struct SystemLanguage {
    std::string code;  // as the device tells it: "fr", "zh-Hant"
};

class LanguagePreference {
public:
    static std::string Saved();  // a language's code; empty: not chosen
    static void SetSaved(std::string_view code);
    static void Forget();

    static void Install();  // at launch, before the languages are initialised
    static void Restore();  // once the first scene has loaded
    static void Choose(const Locale* locale);
    static void Apply();  // selects what Resolve gives

    // Each gives one of the list, or none.
    static const Locale* Resolve(const std::vector<Locale>& locales);
    static const Locale* Find(const std::vector<Locale>& locales, std::string_view code);
    static const Locale* Find(const std::vector<Locale>& locales, const SystemLanguage& language);
    static std::string_view Iso(const SystemLanguage& language);  // English where the game doesn't have it
};

class SavedLocaleSelector final : public IStartupLocaleSelector {
public:
    const Locale* GetStartupLocale(const std::vector<Locale>& available) override {
        return LanguagePreference::Resolve(available);
    }
};

}  // namespace tovrik
