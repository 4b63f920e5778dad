#include "engine/display/Display.h"

#include <OgreViewport.h>
#include <chrono>
#include <thread>

#include "engine/Frame.h"
#include "engine/base/Log.h"
#include "engine/device/Application.h"
#include "engine/device/DisplaySettings.h"
#include "engine/display/GraphicsTextures.h"
#include "engine/display/InterfaceDrawer.h"
#include "engine/display/LastPicture.h"
#include "engine/display/LostWindow.h"
#include "engine/display/Renderer.h"
#include "engine/display/ScenePicture.h"
#include "engine/display/SpaceDrawer.h"
#include "engine/display/Window.h"
#include "engine/scene/World.h"
#include "engine/space/ScreenCapture.h"

namespace tovrik {

using SteadyClock = std::chrono::steady_clock;

struct Display::Parts {
    std::unique_ptr<Window> window;
    std::unique_ptr<Renderer> renderer;
    std::unique_ptr<GraphicsTextures> textures;
    std::unique_ptr<InterfaceDrawer> interfaceDrawer;
    std::unique_ptr<SpaceDrawer> spaceDrawer;
    std::unique_ptr<ScenePicture> scenePicture;
    SteadyClock::time_point frameStart = SteadyClock::now();
    LastPicture lastPicture;
    bool canDraw = true;

    void Draw();
};

std::unique_ptr<Display> Display::Create(const DisplayOptions& options) {
    auto parts = std::make_unique<Parts>();
    parts->window = Window::Create(options);
    if (!parts->window) return nullptr;
    parts->renderer = Renderer::Create(options, parts->window->Width(), parts->window->Height());
    if (!parts->renderer) return nullptr;
    parts->textures = std::make_unique<GraphicsTextures>();
    parts->interfaceDrawer = std::make_unique<InterfaceDrawer>(*parts->textures);
    parts->spaceDrawer = std::make_unique<SpaceDrawer>(*parts->textures, *parts->interfaceDrawer);
    parts->scenePicture = std::make_unique<ScenePicture>(parts->renderer->Screen(), *parts->textures);
    parts->interfaceDrawer->ShowOn(parts->renderer->Screen());
    SurviveLostWindow();  // last: the renderer puts a handler of its own in the same place
    return std::unique_ptr<Display>(new Display(std::move(parts)));
}

Display::Display(std::unique_ptr<Parts> p) : parts(std::move(p)) {}
Display::~Display() = default;

void Display::ReadInput() { parts->window->ReadInput(); }

// A driver that gives up takes the pictures with it, not the game.
void Display::Draw() {
    if (!parts->canDraw) return;
    try {
        parts->Draw();
    } catch (const std::exception& problem) {
        parts->canDraw = false;
        Log::Error(std::string("[Display] Nothing is drawn any more: ") + problem.what());
    }
}

void Display::Parts::Draw() {
    window->FollowSettings();
    if (window->TakeExposed()) lastPicture.Forget();
    if (!window->IsShown() || lastPicture.IsShown({float(window->Width()), float(window->Height())})) return;
    renderer->SetSize(window->Width(), window->Height());
    textures->TakeChanges();
    spaceDrawer->ShowOn(scenePicture->Prepare());
    interfaceDrawer->Update();
    spaceDrawer->Update();
    scenePicture->Finish();
    renderer->Draw(world ? world->realDelta : 0, [this] {
        if (ScreenCapture::IsWanted()) ScreenCapture::Deliver(renderer->Read());
    });
}

bool Display::RunFrame() {
    const auto now = SteadyClock::now();
    const double seconds = std::chrono::duration<double>(now - std::exchange(parts->frameStart, now)).count();
    ReadInput();
    tovrik::RunFrame(seconds, [this] { Draw(); });
    const int cap = parts->window->IsShown() ? DisplaySettings::FrameRateCap : 30;
    if (cap > 0) std::this_thread::sleep_until(now + std::chrono::duration<double>(1.0 / cap));
    return !Application::DecideQuit();
}

Pixels Display::Screenshot() const { return parts->renderer->Read(); }

}  // namespace tovrik
