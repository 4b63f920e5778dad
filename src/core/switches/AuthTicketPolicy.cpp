#include "core/switches/AuthTicketPolicy.h"

#include <string>

#include "core/switches/SwitchText.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Application.h"

namespace tovrik {

std::optional<bool> AuthTicketPolicy::ResolveOverride() {
    for (const std::string& argument : Application::CommandLine()) {
        if (EqualsIgnoreCase(argument, ForceOnArgument)) return true;
        if (EqualsIgnoreCase(argument, ForceOffArgument)) return false;
    }
    return std::nullopt;
}

std::optional<bool> AuthTicketPolicy::Override() {
    if (!isOverrideRead) {
        isOverrideRead = true;
        override = ResolveOverride();
        if (override)
            Log::Info(std::string("[Auth] Ticket Steam force en local : ") + (*override ? "ACTIF" : "COUPE") +
                      ". Le serveur est ignore.");
    }
    return override;
}

bool AuthTicketPolicy::Parse(std::string_view raw) {
    const std::string text = CleanSwitchText(raw);
    return text != "0" && text != "false" && text != "no" && text != "off";
}

void AuthTicketPolicy::Apply(bool isOn) {
    if (isOn == isOnAtServer) return;
    isOnAtServer = isOn;
    const auto state = [](bool on) { return std::string(on ? "actif" : "coupe"); };
    Log::Info("[Auth] Ticket Steam cote serveur : " + state(isOn) + ". En vigueur ici : " + state(Enabled()) +
              (Override() ? " (force en local)." : "."));
}

void AuthTicketPolicy::ResetState() {
    isOnAtServer = true;
    isOverrideRead = false;
    override.reset();
}

}  // namespace tovrik
