#include "gallery/SampleTexts.h"

#include "localization/Locales.h"
#include "localization/RtlTextHook.h"
#include "localization/StringTables.h"

namespace tovrik {

void LoadSampleTexts() {
    RtlTextHook::Install();
    Locales::Initialise();
    if (const Locale* locale = Locales::Selected()) StringTables::LoadNow(locale->code);
}

}  // namespace tovrik
