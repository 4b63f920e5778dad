#include "themes/VoicyFeature.h"

#include <string>

#include "core/switches/SwitchText.h"
#include "engine/base/Log.h"

namespace tovrik {

bool VoicyFeature::Parse(std::string_view raw) { return ParseSwitch(raw); }

void VoicyFeature::Apply(bool isOn) {
    if (isOn == enabled) return;
    enabled = isOn;
    Log::Info(std::string("[Voicy] Interrupteur serveur : ") + (isOn ? "ouvert" : "ferme") + ".");
    Changed.Raise();
}

void VoicyFeature::ResetState() {
    enabled = false;
    firstTab = false;
    Changed.Clear();
}

}  // namespace tovrik
