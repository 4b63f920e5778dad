#include "core/audio/HeadphoneRoute.h"

#include <algorithm>
#include <exception>
#include <string>

#include "engine/base/Log.h"
#include "engine/device/Device.h"

namespace tovrik {

void HeadphoneRoute::Poll() {
    const std::optional<bool> route = simulated ? simulated : Detect();
    if (route == connected) return;
    connected = route;
    const std::string name = !route ? "inconnue" : *route ? "ecouteurs" : "haut-parleur";
    Log::Info("[Ecouteurs] Sortie audio : " + name + ".");
    Changed.Raise();
}

std::optional<bool> HeadphoneRoute::Detect() {
    try {
        const auto outputs = Device().AudioOutputs();
        if (!outputs) return {};
        return std::ranges::any_of(*outputs, [](const AudioOutput& output) {
            return std::ranges::find(HeadphoneTypes, output.type) != HeadphoneTypes.end();
        });
    } catch (const std::exception& error) {
        Log::Warning(std::string("[Ecouteurs] Lecture Android impossible : ") + error.what());
        return {};
    }
}

void HeadphoneRoute::SetSimulated(std::optional<bool> route) {
    simulated = route;
    Poll();
}

void HeadphoneRoute::ResetState() {
    connected = simulated = {};
    Changed.Clear();
}

}  // namespace tovrik
