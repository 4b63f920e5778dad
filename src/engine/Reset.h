// A new process, without ending this one: several runs of the program fit in one test binary.
#pragma once

namespace tovrik {

// Puts every static part of scene, web, sound and device back to what a fresh start finds: registered scenes, templates
// and layers, running exchanges, device, application, platform switches, keyboard, display wishes. No world may live.
void ResetEngine();

}  // namespace tovrik
