#include "engine/device/Application.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "engine/base/Settings.h"
#include "engine/base/Workers.h"
#include "engine/scene/World.h"
#include "engine/web/Http.h"

namespace tovrik {

namespace {
struct State {
    std::string version = TOVRIK_VERSION;
    std::vector<std::string> arguments;
    bool isQuitAsked = false, isQuitting = false;
    bool hasFocus = true, isPaused = false;
};
State state;
}  // namespace

std::string Application::Version() { return state.version; }
void Application::SetVersion(std::string version) { state.version = std::move(version); }
const std::vector<std::string>& Application::CommandLine() { return state.arguments; }
void Application::SetCommandLine(std::vector<std::string> arguments) { state.arguments = std::move(arguments); }

bool Application::HasArgument(const std::string& name) { return std::ranges::count(state.arguments, name) > 0; }

std::string Application::ArgumentAfter(const std::string& name) {
    auto found = std::ranges::find(state.arguments, name);
    return std::distance(found, state.arguments.end()) > 1 ? *std::next(found) : "";
}

void Application::Quit() { state.isQuitAsked = true; }
bool Application::IsQuitting() { return state.isQuitting; }

bool Application::DecideQuit() {
    if (state.isQuitting) return true;
    if (!std::exchange(state.isQuitAsked, false)) return false;
    QuitRequest request;
    WantsToQuit.Raise(&request);
    if (request.isRefused) return false;

    state.isQuitting = true;
    if (world) world->quitting = true;
    Quitting.Raise();
    Settings::Save();
    Http::JoinAll();
    Workers::JoinAll();
    return true;
}

void Application::SetFocus(bool hasFocus) {
    if (std::exchange(state.hasFocus, hasFocus) != hasFocus) FocusChanged.Raise(hasFocus);
}

void Application::SetPaused(bool isPaused) {
    if (std::exchange(state.isPaused, isPaused) == isPaused) return;
    PauseChanged.Raise(isPaused);
    if (isPaused) Settings::Flush();  // phones end paused programs without a word
}

void Application::Reset() {
    state = {};
    WantsToQuit.Clear();
    Quitting.Clear();
    FocusChanged.Clear();
    PauseChanged.Clear();
}

}  // namespace tovrik
