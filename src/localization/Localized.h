// Every text that players see, looked up by key in the language that is selected now. A missing text shows its key.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "engine/base/Format.h"
#include "engine/scene/Event.h"
#include "localization/Locale.h"

namespace tovrik {

class Localized {
public:
    static std::string Get(std::string_view key);
    static bool TryGet(std::string_view key, std::string& value);

    // Fills the numbered holes of the text; without values the text stays as it is.
    template <class... Values> static std::string Format(std::string_view key, const Values&... values) {
        if constexpr (sizeof...(Values) == 0) {
            return Get(key);
        } else {
            const FormatValue list[] = {FormatValue(values)...};
            return FormatText(key, list);
        }
    }

    // Fills {0} with a number that decides the words beside it. Where a language has several forms for more than one,
    // the text holds them all, parted by "|": for two, for 3 to 10, and for the rest.
    static std::string Count(std::string_view key, int count);

    static const Locale* Current();  // see Locales.h for all that there are
    static void Select(const Locale* locale);

    // Also raised when the texts of a newly selected language have arrived: read them again each time.
    static inline Event<> LocaleChanged;
    static void Follow();      // the languages: they call it before the first of them is selected
    static void ResetState();  // languages and tables included

private:
    static std::string FormatText(std::string_view key, std::span<const FormatValue> values);
    static std::string Fill(std::string_view key, const std::string& pattern, std::span<const FormatValue> values);
};

}  // namespace tovrik
