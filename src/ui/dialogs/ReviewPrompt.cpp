#include "ui/dialogs/ReviewPrompt.h"

#include <algorithm>

#include "backend/PlayerProgress.h"
#include "core/native/NativeReview.h"
#include "core/session/GameSession.h"
#include "core/switches/Maintenance.h"
#include "core/switches/RequiredVersion.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/device/Application.h"
#include "localization/Localized.h"
#include "networking/StoreService.h"
#include "themes/ThemeCatalog.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/dialogs/PopupQueue.h"

namespace tovrik {

void ReviewPrompt::ResetState() {
    asking = answered = false;
    gamesAtStartup = 0;
    quitFilter = {};
}

void ReviewPrompt::Hook() {
    gamesAtStartup = PlayerProgress::CountOf(Objective::PlayGame);
    quitFilter = Application::WantsToQuit.On([](Application::QuitRequest* request) {
        if (!OnWantsToQuit()) request->Refuse();
    });
}

bool ReviewPrompt::AlreadyAsked() { return Settings::GetInt(AskedKey, 0) == 1; }

void ReviewPrompt::MarkAsked() {
    Settings::SetInt(AskedKey, 1);
    Settings::Save();
}

void ReviewPrompt::Forget() {
    Settings::Delete(AskedKey);
    Settings::Save();
    answered = false;
}

bool ReviewPrompt::ShouldAsk() {
    if (AlreadyAsked() || GameSession::IsPlaytest()) return false;
    if (!NativeReview::IsSupported() && !StoreServices::Available()) return false;
    const int games = PlayerProgress::CountOf(Objective::PlayGame);
    if (games < GamesRequired || games <= gamesAtStartup) return false;
    // Whoever has fetched somebody's pack knows what they would write about.
    return NativeReview::IsSupported() || std::ranges::any_of(ThemeCatalog::Themes(), [](const SoundThemeRef& theme) {
               return theme && theme->IsExternal() && !ThemeCatalog::IsUserCreated(theme);
           });
}

void ReviewPrompt::ShowIfDue() {
    if (asking || answered || !ShouldAsk()) return;
    const auto open = [] {
        if (asking || answered || !ShouldAsk() || RequiredVersion::UpdateNeeded() || Maintenance::ActiveHere())
            return PopupTurn::Skip;
        if (!NativeReview::IsSupported()) return Open(false) ? PopupTurn::Opened : PopupTurn::Skip;
        MarkAsked();
        answered = true;
        NativeReview::Request();
        return PopupTurn::Skip;  // nobody tells when the system's dialog closes
    };
    PopupQueue::Enqueue("demande d'avis", open, &IsShown<ConfirmDialog>);
}

bool ReviewPrompt::Open(bool quitsAfterwards) {
    if (!ConfirmDialog::Instance()) return false;
    asking = quitsAfterwards;
    MarkAsked();
    try {
        ConfirmDialog::Invite(Localized::Get("review.title"), Localized::Get("review.body"),
                              Localized::Get("review.write"), Localized::Get("review.later"),
                              &StoreServices::OpenReviewPage, &ReviewPrompt::Finish);
        return true;
    } catch (const std::exception& error) {
        Log::Warning(std::string("[Avis] Panneau impossible a ouvrir : ") + error.what());
        asking = false;
        answered = true;
        return false;
    }
}

void ReviewPrompt::Finish() {
    answered = true;
    if (std::exchange(asking, false)) Application::Quit();
}

bool ReviewPrompt::OnWantsToQuit() {
    if (std::exchange(asking, false)) {
        answered = true;
        return true;
    }
    // Whoever a wall keeps out has had enough, and nothing takes its place.
    if (answered || NativeReview::IsSupported() || ConfirmDialog::IsWallUp() || !ShouldAsk()) return true;
    return !Open(true);
}

}  // namespace tovrik
