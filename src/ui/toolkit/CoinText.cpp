#include "ui/toolkit/CoinText.h"

#include "engine/base/Format.h"
#include "localization/Localized.h"

namespace tovrik {

static std::string_view Separator() {
    const Locale* locale = Localized::Current();
    const std::string_view language = locale ? std::string_view(locale->code).substr(0, 2) : "en";
    if (language == "de" || language == "es" || language == "pt") return ".";
    if (language == "fr" || language == "pl") return "\u00A0";
    return ",";
}

std::string AmountText(int amount) {
    std::string text;
    for (const char c : Format("{0:N0}", amount))
        if (c == ',')
            text += Separator();
        else
            text += c;
    return text;
}

std::string CoinText(int amount) { return "<sprite name=\"rokibuck\"> " + AmountText(amount); }

}  // namespace tovrik
