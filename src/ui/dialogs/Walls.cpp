#include "ui/dialogs/Walls.h"

#include "core/switches/Maintenance.h"
#include "core/switches/PlayerBan.h"
#include "core/switches/RequiredVersion.h"
#include "engine/base/Log.h"
#include "engine/device/AppPlatform.h"
#include "engine/device/Application.h"
#include "engine/interface/Markup.h"
#include "localization/Localized.h"
#include "networking/StoreService.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/social/DiscordPanel.h"
#include "ui/social/ReportCategories.h"

namespace tovrik {

static std::string T(const char* key) { return Localized::Get(key); }

// ---- Banned ----
void BanGate::ResetState() {
    raised = false;
    verdict = {};
    language = {};
}

void BanGate::Hook() {
    verdict = PlayerBan::Changed.On([] {
        if (raised || !PlayerBan::Blocked()) return;
        raised = true;
        BanWallRises.Raise();
        language = Localized::LocaleChanged.On(&BanGate::Paint);
        Paint();
    });
}

void BanGate::Paint() {
    const std::string time = PlayerBan::Describe(PlayerBan::SecondsLeft());
    const std::string reason = WithoutMarks(ReportCategories::Describe(PlayerBan::Reason()));
    const std::string message =
        reason.empty() ? Localized::Format("ban.body", time) : Localized::Format("ban.bodyReason", time, reason);
    Log::Info("[Bannissement] Mur affiche : \"" + message + "\"");
    ConfirmDialog::Block(T("ban.title"), message, T("update.discord"), &DiscordPanel::OpenOrInvite, T("ban.quit"),
                         &Application::Quit);
}

// ---- Under maintenance ----
void MaintenanceGate::ResetState() {
    raised = false;
    verdict = {};
    language = {};
}

void MaintenanceGate::Hook() {
    verdict = Maintenance::Changed.On([] {
        if (raised || !Maintenance::ActiveHere() || BanGate::Raised()) return;
        raised = true;
        Log::Info(std::string("[Maintenance] Mur pose (") + (AppPlatform::IsMobile ? "mobile" : "PC") + ").");
        language = Localized::LocaleChanged.On([] {
            if (!BanGate::Raised()) Paint();
        });
        Paint();
    });
}

void MaintenanceGate::Paint() {
    ConfirmDialog::BlockOne(T("maintenance.title"), T("maintenance.body"), T("update.discord"),
                            &DiscordPanel::OpenOrInvite);
}

// ---- Too old ----
void UpdateGate::ResetState() {
    raised = false;
    verdict = {};
    language = {};
}

void UpdateGate::Hook() {
    verdict = RequiredVersion::Changed.On([] {
        if (raised || !RequiredVersion::UpdateNeeded() || BanGate::Raised() || MaintenanceGate::Raised()) return;
        raised = true;
        language = Localized::LocaleChanged.On([] {
            if (!BanGate::Raised() && !MaintenanceGate::Raised()) Paint();
        });
        Paint();
    });
}

void UpdateGate::Paint() {
    const std::string required = WithoutMarks(RequiredVersion::Required());
    ConfirmDialog::Block(T("update.title"), Localized::Format("update.body", required, RequiredVersion::Local()),
                         T("update.discord"), &DiscordPanel::OpenOrInvite, T("update.now"),
                         &StoreServices::OpenGamePage);
}

}  // namespace tovrik
