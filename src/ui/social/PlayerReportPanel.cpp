#include "ui/social/PlayerReportPanel.h"

#include <algorithm>

#include "backend/TovrikBackend.h"
#include "core/session/LocalPlayer.h"
#include "core/switches/AdminAccess.h"
#include "core/switches/PlayerBan.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Markup.h"
#include "engine/interface/Widgets.h"
#include "gameplay/DevPlayerNames.h"
#include "networking/NetworkService.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace {

constexpr Colour Quiet = Look::Panel::Muted, Good = Look::Panel::Good, Trouble = Look::Panel::Warn;

std::string T(std::string_view key) { return Localized::Get(key); }

}  // namespace

// ---- Who can be reported ----

bool PlayerReportPanel::IsSteamId(std::string_view id) {
    return id.size() == 17 && id.starts_with("7656119") &&
           std::ranges::all_of(id, [](char c) { return c >= '0' && c <= '9'; });
}

bool PlayerReportPanel::IsMobileId(std::string_view id) {
    return id.size() == 13 && id.starts_with('m') && id.find_first_not_of("0123456789abcdef", 1) == id.npos;
}

bool PlayerReportPanel::CanReport(const std::string& accountId) {
    return IsPlayerId(accountId) && !DevPlayerNames::IsSimulated(accountId) && LocalPlayer::HasPlatformIdentity();
}

// ---- How it looks ----

void PlayerReportPanel::Build() {
    AddBackdrop();
    Rect* window = Kit::AddPanel(canvas, "Panel", {}, {.sizeDelta = {760, 800}});
    window->Edit()->fit = Axes::Height;  // most players don't see the lower part
    auto* column = window->Also<Column>({.padding = {44, 44, 36, 36}, .spacing = 14, .expand = Axes::Width});
    title = Kit::AddPanelTitle(column, "Flag", Look::Cherry, "");
    title->rect->Edit()->minimum.width = 0;
    title->Edit()->smallest = 24;
    status = Add<Label>(column, "Status", {.size = 22, .colour = Quiet, .align = Align::Centre, .balanced = true},
                        {.minimum = {.height = 34}});

    const auto add = [](Parent parent, const char* name, std::string_view key, Colour back) {
        return Kit::Localise(Kit::AddPanelButton(parent,
                                                 {.text = std::string(key), .name = name, .back = back, .letters = 24},
                                                 {.minimum = {.height = 60}, .preferred = {.width = 0}}));
    };
    constexpr const char* names[] = {"VoiceAbuse", "MicSpam", "Offensive"};
    for (std::size_t i = 0; i < reasons.size(); ++i) {
        const auto reason = ReportCategory(i);
        reasons[i] = add(column, names[i], ReportCategories::LabelKey(reason), Look::Panel::Neutral);
        reasons[i]->SetClick([this, reason] { Choose(reason); });
    }
    message = CreatorUi::NewInput(column, "report.messageHint", "", {}, true, 22);
    message->node->name = "Message";
    message->rect->Edit()->minimum.height = 120;
    message->Edit()->limit = MostUnits;
    Kit::Localise(message->placeholder);
    send = add(column, "Send", "report.send", Look::Panel::Accent);
    send->SetClick([this] { Send(); });

    auto* section = Add<Column>(column, "Admin", {.spacing = 10, .expand = Axes::Width});
    moderation = section->rect;
    Kit::Localise(
        Add<Label>(section, "AdminTitle",
                   {.text = "report.adminTitle", .size = 22, .colour = Quiet, .align = Align::Centre, .wrap = false},
                   {.minimum = {.height = 32}}));
    auto* durations = Add<Row>(section, "Durations", {.spacing = 12, .expand = Axes::Width});
    constexpr std::pair<const char*, const char*> lengths[] = {
        {"BanHour", "report.banHour"}, {"BanDay", "report.banDay"}, {"BanWeek", "report.banWeek"}};
    for (std::size_t i = 0; i < bans.size(); ++i) {
        bans[i] = add(durations, lengths[i].first, lengths[i].second, Look::Panel::Danger);
        bans[i]->SetClick([this, minutes = BanMinutes[i]] { AskToBan(minutes); });
    }
    add(column, "Close", "report.close", Look::Panel::Neutral)->SetClick([this] { Close(); });
    OnUntilDestroyed(AdminAccess::Changed, [this] { ShowModeration(); });
}

// ---- Opening ----

void PlayerReportPanel::Open(const std::string& accountId, const std::string& playerName) {
    const Ref<PlayerReportPanel> panel = Instance();
    if (!panel) return;
    panel->Close();  // an answer about somebody else changes nothing any more
    const bool isNameless = NameWithoutMarks(playerName).empty();
    panel->target = {accountId, isNameless ? T("report.unknownPlayer") : playerName};
    panel->SetOpen(true);
}

void PlayerReportPanel::Opened() {
    chosen.reset();
    isSending = isBanning = false;
    message->SetTextQuietly("");
    ShowChoice();
    ShowModeration();
}

void PlayerReportPanel::ShowTexts() {
    title->SetText(Localized::Format("report.title", NameWithoutMarks(target.name)));
    ShowChoice();
}

void PlayerReportPanel::ShowModeration() {
    moderation->node->SetActive(AdminAccess::IsAdmin());
    for (Button* ban : bans) Kit::SetUsable(ban, !isBanning);
}

void PlayerReportPanel::Tell(const std::string& text, Colour colour) {
    status->SetText(text);
    status->SetColour(colour);
}

// ---- A report ----

void PlayerReportPanel::ShowChoice() {
    for (std::size_t i = 0; i < reasons.size(); ++i) {
        const bool isChosen = chosen == ReportCategory(i);
        Kit::SetUsable(reasons[i], true);  // only then has it a colour of its own
        CreatorUi::SetBack(reasons[i], isChosen ? Look::Panel::Amber : Look::Panel::Neutral);
        reasons[i]->Find<Label>(In::Children)->SetColour(isChosen ? Look::Ink : Look::Panel::Text);
        Kit::SetUsable(reasons[i], !isSending);
    }
    message->rect->Edit()->interactable = !isSending;
    Kit::SetUsable(send, chosen && !isSending);
    if (!isSending) Tell(T(chosen ? "report.readyToSend" : "report.pickReason"), Quiet);
}

void PlayerReportPanel::Choose(ReportCategory reason) {
    if (isSending) return;
    if (chosen == reason)
        chosen.reset();
    else
        chosen = reason;
    ShowChoice();
}

void PlayerReportPanel::Send() {
    if (isSending || !chosen) return;
    const Ref<TovrikBackend> backend = TovrikBackend::Instance();
    if (!CanReport(target.id) || !backend) return Tell(T("report.failed"), Trouble);
    isSending = true;
    ShowChoice();
    Tell(T("report.sending"), Quiet);
    backend->ReportPlayer(target.id, target.name, std::string(ReportCategories::Slug(*chosen)), message->Text(),
                          WhileOpen([this](bool isSent) {
                              isSending = false;
                              if (isSent) {
                                  chosen.reset();
                                  message->SetTextQuietly("");
                              }
                              ShowChoice();
                              Tell(T(isSent ? "report.sent" : "report.failed"), isSent ? Good : Trouble);
                          }));
}

// ---- A ban ----

void PlayerReportPanel::AskToBan(int minutes) {
    if (isBanning || IsBlank(target.id) || !AdminAccess::IsAdmin() || ConfirmDialog::IsWallUp()) return;
    ConfirmDialog::Ask(
        T("report.banConfirmTitle"),
        Localized::Format("report.banConfirmBody", NameWithoutMarks(target.name), PlayerBan::Describe(minutes * 60)),
        T("report.banConfirm"), T("report.banCancel"), WhileOpen([this, minutes] { Ban(minutes); }));
}

void PlayerReportPanel::Ban(int minutes) {
    const Ref<TovrikBackend> backend = TovrikBackend::Instance();
    if (!backend) return Tell(T("report.banFailed"), Trouble);
    isBanning = true;
    ShowModeration();
    Tell(T("report.sending"), Quiet);
    const auto tell = WhileOpen([this, minutes](bool isBanned) {
        isBanning = false;
        ShowModeration();
        if (!isBanned) return Tell(T("report.banFailed"), Trouble);
        Tell(Localized::Format("report.banned", NameWithoutMarks(target.name), PlayerBan::Describe(minutes * 60)),
             Good);
    });
    // Whoever is banned leaves the room, whatever is shown here by then.
    backend->BanPlayer(target.id, target.name, minutes, chosen ? std::string(ReportCategories::Slug(*chosen)) : "",
                       [id = target.id, tell](bool isBanned) {
                           if (isBanned && NetworkServices::IsInstalled())
                               NetworkServices::Current()->RequestBanKick(id);
                           tell(isBanned);
                       });
}

}  // namespace tovrik
