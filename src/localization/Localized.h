// Every text that players see, looked up by key in the language that is selected now. A missing text shows its key.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Format.h"
#include "engine/scene/Event.h"
#include "localization/Locale.h"

namespace tovrik {

class Localized {
public:
    static std::string Get(std::string_view key);
    static bool TryGet(std::string_view key, std::string& value);

    // Fills the numbered holes of the text; without values the text stays as it is. A text may hold the forms that a
    // number asks for, "{0:# day|# days}", as many as Locales.cpp tells for its language.
    template <class... Values> static std::string Format(std::string_view key, const Values&... values) {
        if constexpr (sizeof...(Values) == 0) {
            return Get(key);
        } else {
            const FormatValue list[] = {FormatValue(values)...};
            return FormatText(key, list);
        }
    }

    // What no text of the tables holds, as the language writes it: Number("{0:0.0} s", seconds), and names in a row.
    template <class... Values>
    static std::string Number(FormatPattern<std::type_identity_t<Values>...> pattern, const Values&... values) {
        const FormatValue list[] = {FormatValue(values)...};
        return FormatNumbers(pattern.text, list);
    }
    static std::string List(const std::vector<std::string>& names);
    // A line put together from a name or a number and such texts: it reads in the direction of the language.
    static std::string Line(std::string pieces);

    static const Locale* Current();  // see Locales.h for all that there are
    static const NumberRules& Numbers();
    static void Select(const Locale* locale);

    // Also raised when the texts of a newly selected language have arrived: read them again each time.
    static inline Event<> LocaleChanged;
    static void Follow();      // the languages: they call it before the first of them is selected
    static void ResetState();  // languages and tables included

private:
    static std::string FormatText(std::string_view key, std::span<const FormatValue> values);
    static std::string FormatNumbers(std::string_view pattern, std::span<const FormatValue> values);
};

}  // namespace tovrik
