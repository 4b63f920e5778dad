// The languages that the game offers, and how one of them is selected when the program starts.
#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "engine/scene/Event.h"
#include "localization/Locale.h"

namespace tovrik {

// Asked in turn while the program starts: the first answer is the language to begin with.
class IStartupLocaleSelector {
public:
    virtual ~IStartupLocaleSelector() = default;
    virtual const Locale* GetStartupLocale(const std::vector<Locale>& available) = 0;  // one of them, or none
};

// "--language fr"
class CommandLineLocaleSelector final : public IStartupLocaleSelector {
public:
    const Locale* GetStartupLocale(const std::vector<Locale>& available) override;
};

class Locales {
public:
    // Those whose texts ship with the game, in the order in which players see them. They stay where they are until
    // ResetState.
    static const std::vector<Locale>& Available();
    static const Locale* Find(std::string_view code);  // exactly

    static std::vector<std::shared_ptr<IStartupLocaleSelector>>& StartupSelectors();  // at first the command line's
    static void Initialise();  // asks the selectors; without an answer the first language is selected
    static bool IsInitialised();
    static inline Event<> Initialised;

    static const Locale* Selected();
    static void Select(const Locale* locale);  // nothing for none or for the selected one
    static inline Event<> SelectedChanged;

    static void SetAvailable(std::vector<Locale> locales);  // for tests
    static void ResetState();
};

}  // namespace tovrik
