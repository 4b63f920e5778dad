#include "themes/VoicyFeature.h"

#include <string>

#include "engine/base/Log.h"

namespace tovrik {

void VoicyFeature::Apply(bool on) {
    if (on != isOn) Log::Info(std::string("[Voicy] Interrupteur serveur : ") + (on ? "ouvert." : "ferme."));
    ServerSwitch::Apply(on);
}

void VoicyFeature::ResetState() {
    firstTab = false;
    ServerSwitch::ResetState();
}

}  // namespace tovrik
