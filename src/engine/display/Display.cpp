#include "engine/display/Display.h"

#include <OgreViewport.h>
#include <chrono>
#include <thread>

#include "engine/Frame.h"
#include "engine/device/DisplaySettings.h"
#include "engine/display/InterfaceDrawer.h"
#include "engine/display/Renderer.h"
#include "engine/display/Window.h"
#include "engine/scene/Objects.h"

namespace tovrik {

using SteadyClock = std::chrono::steady_clock;

struct Display::Parts {
    std::unique_ptr<Window> window;
    std::unique_ptr<Renderer> renderer;
    std::unique_ptr<Layer> space;
    std::unique_ptr<InterfaceDrawer> interfaceDrawer;
    SteadyClock::time_point frameStart = SteadyClock::now();
};

std::unique_ptr<Display> Display::Create(const DisplayOptions& options) {
    auto parts = std::make_unique<Parts>();
    parts->window = Window::Create(options);
    if (!parts->window) return nullptr;
    parts->renderer = Renderer::Create(parts->window->Width(), parts->window->Height(), options.isForPhones);
    if (!parts->renderer) return nullptr;
    parts->space = std::make_unique<Layer>();
    parts->space->ShowOn(parts->renderer->Target(), 0)->setClearEveryFrame(true);
    parts->interfaceDrawer = std::make_unique<InterfaceDrawer>(parts->renderer->Target());
    return std::unique_ptr<Display>(new Display(std::move(parts)));
}

Display::Display(std::unique_ptr<Parts> p) : parts(std::move(p)) {}
Display::~Display() = default;

void Display::ReadInput() { parts->window->ReadInput(); }

void Display::Draw() {
    parts->window->FollowSettings();
    if (!parts->window->IsShown()) return;
    parts->renderer->SetSize(parts->window->Width(), parts->window->Height());
    parts->interfaceDrawer->Update();
    parts->renderer->Draw(world ? world->realDelta : 0);
}

bool Display::RunFrame() {
    const auto now = SteadyClock::now();
    const double seconds = std::chrono::duration<double>(now - std::exchange(parts->frameStart, now)).count();
    ReadInput();
    tovrik::RunFrame(seconds, [this] { Draw(); });
    const int cap = parts->window->IsShown() ? DisplaySettings::FrameRateCap : 30;
    if (cap > 0) std::this_thread::sleep_until(now + std::chrono::duration<double>(1.0 / cap));
    return !parts->window->WantsToClose();
}

Pixels Display::Screenshot() const { return Renderer::Read(parts->renderer->Target()); }

}  // namespace tovrik
