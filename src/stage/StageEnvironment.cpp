#include "stage/StageEnvironment.h"

#include "core/switches/HalloweenEvent.h"
#include "engine/base/Log.h"
#include "engine/scene/Node.h"
#include "engine/space/Lights.h"
#include "stage/HalloweenTitleBanner.h"

namespace tovrik {

void StageEnvironment::Created() {
    if (!baseEnv) baseEnv = node->Child("BaseENV");
    if (!halloweenEnv) halloweenEnv = node->Child("HalloweenENV");
    bool isNight = HalloweenEvent::IsNight();
    if (isNight && !halloweenEnv) {
        Log::Warning(
            "[Halloween] Nuit d'Halloween tiree, mais aucun decor HalloweenENV sous ENVGame : la partie se joue dans "
            "le decor habituel.");
        isNight = false;
    }
    if (baseEnv) baseEnv->SetActive(!isNight);
    if (halloweenEnv) halloweenEnv->SetActive(isNight);
    if (!isNight) {
        if (Surroundings* around = Surroundings::FirstEnabled()) around->fog.isOn = false;
        return;
    }
    Log::Info("[Halloween] Decor d'Halloween allume.");
    HalloweenTitleBanner::Show();
}

}  // namespace tovrik
