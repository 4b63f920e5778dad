#include "backend/LookingForMates.h"

#include "backend/DiscordReward.h"
#include "backend/TovrikBackend.h"
#include "engine/device/Application.h"

namespace tovrik {

void LookingForMates::Set(bool on) {
    if (active == on) return;
    active = on;
    Changed.Raise();
    Announce(on);
}

void LookingForMates::Announce(bool on) {
    if (const auto backend = TovrikBackend::Instance()) backend->NotifyLookingForMates(on);
}

void LookingForMates::ClearOnStartup() {
    if (cleared) return;
    cleared = true;
    if (!DiscordReward::UserId().empty()) Announce(false);
}

void LookingForMates::HookQuit() {
    quitFilter = Application::WantsToQuit.On([](Application::QuitRequest* request) {
        if (!OnWantsToQuit()) request->Refuse();
    });
}

bool LookingForMates::OnWantsToQuit() {
    if (!active || releasing || DiscordReward::UserId().empty()) return true;
    const auto backend = TovrikBackend::Instance();
    if (!backend) return true;
    releasing = true;
    active = false;
    backend->Start(ReleaseThenQuit());
    return false;
}

Routine<> LookingForMates::ReleaseThenQuit() {
    co_await TovrikBackend::Instance()->SendLookingForMates(false, QuitTimeoutSeconds, "");
    Application::Quit();
}

void LookingForMates::ResetState() {
    active = cleared = releasing = false;
    Changed.Clear();
}

}  // namespace tovrik
