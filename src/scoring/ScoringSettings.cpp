#include "scoring/ScoringSettings.h"

#include <optional>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Resources.h"

namespace tovrik {

namespace {
ScoringSettingsRef current;
}

ScoringSettingsRef ScoringSettings::Default() {
    static const ScoringSettingsRef defaults = [] {
        auto made = std::make_shared<ScoringSettings>();
        made->name = "ScoringSettings (defaut)";
        return made;
    }();
    return defaults;
}

ScoringSettingsRef ScoringSettings::Current() {
    if (current) return current;
    if (std::optional<std::string> text = Resources::Text("ScoringSettings")) {
        std::string error;
        if (std::optional<ScoringSettings> read = FromJsonText<ScoringSettings>(*text, &error))
            current = std::make_shared<const ScoringSettings>(std::move(*read));
        else
            Log::Error("[Round] ScoringSettings illisible, valeurs par defaut : " + error);
    }
    if (!current) current = Default();
    return current;
}

void ScoringSettings::ResetState() { current.reset(); }

}  // namespace tovrik
