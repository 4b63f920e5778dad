// The game's own texts, for tests of what players read.
#pragma once
#include <string>

#include "localization/Locales.h"
#include "localization/Localized.h"
#include "localization/StringTables.h"

namespace tovrik {

// From now on texts are shown in this language, at once.
inline void ShowTextsIn(const std::string& code) {
    Locales::Initialise();
    StringTables::LoadNow(code);
    Localized::Select(Locales::Find(code));
}

}  // namespace tovrik
