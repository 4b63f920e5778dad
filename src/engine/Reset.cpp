/*
 * Returns the engine's static state to its starting values, one subsystem after another. Static
 * state added to these parts needs its own line here, or it leaks into the next run within the
 * same process.
 */
#include "engine/Reset.h"

#include "engine/device/AppPlatform.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/DisplaySettings.h"
#include "engine/device/Keys.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Templates.h"
#include "engine/sound/AudioMixer.h"
#include "engine/sound/Microphone.h"
#include "engine/web/Http.h"

namespace tovrik {

void ResetEngine() {
    Http::Reset();
    Scenes::Reset();
    Templates::Reset();
    Layers::Reset();
    Application::Reset();
    AppPlatform::Reset();
    DisplaySettings::Reset();
    // Null takes out the installed device, and likewise the microphone below.
    SetDevice(nullptr);
    SetMicrophone(nullptr);
    AudioMixer::Reset();
    Keyboard::SetPresent(false);
    Keyboard::readLabel = {};
    Keyboard::ReleaseAll();
    Keyboard::BeginFrame();
}

}  // namespace tovrik
