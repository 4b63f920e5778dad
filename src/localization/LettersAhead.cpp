/*
 * Loads the selected language's string table, gathers its letters on a worker and asks the fonts
 * for them in small portions per frame. A change of language starts this again from the front.
 */
#include "localization/LettersAhead.h"

#include "engine/base/Text.h"
#include "engine/interface/Fonts.h"
#include "localization/Locales.h"
#include "localization/Localized.h"
#include "localization/StringTables.h"

namespace tovrik {

void LettersAhead::OnSingletonAwake() {
    OnUntilDestroyed(Localized::LocaleChanged, [this] { Begin(); });
    Begin();
}

void LettersAhead::Begin() {
    const Locale* locale = Locales::Selected();
    if (!locale) return;
    StringTables::Load(locale->code, WhileAlive(this, [this](const StringTableRef& table) {
                           // Both are reset together: an offset beyond the end of the cleared
                           // string would make substr in Frame throw.
                           letters.clear();
                           next = 0;
                           if (table) gathering = WorkerTask<std::string>::Run([table] { return table->Letters(); });
                       }));
}

void LettersAhead::Frame() {
    if (gathering.IsDone()) {
        if (!gathering.HasFailed()) letters = gathering.Take();
        // An empty task keeps the next frame from taking the result again.
        gathering = {};
    }
    constexpr int most = 20;  // a frame: each is measured here, in both weights, before the worker draws it
    std::string_view rest = std::string_view(letters).substr(next);
    for (int i = 0; i < most && !rest.empty(); ++i) {
        const std::string_view before = rest;
        NextLetter(rest);
        const std::string_view letter = before.substr(0, before.size() - rest.size());
        for (const bool isBold : {true, false}) Fonts::Shared().DrawAhead(letter, isBold);
    }
    // Counts bytes, not letters: after "é" it has moved by two.
    next = letters.size() - rest.size();
}

}  // namespace tovrik
