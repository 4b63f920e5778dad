#include "ui/social/InviteCodePanel.h"

#include "backend/ReferralReward.h"
#include "backend/TovrikBackend.h"
#include "core/Deployment.h"
#include "core/native/NativeShare.h"
#include "core/session/LocalPlayer.h"
#include "engine/device/AppPlatform.h"
#include "engine/interface/Markup.h"
#include "ui/social/InviteFriendPanel.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace {

constexpr auto T = [](const char* key, const auto&... values) { return CreatorUi::T(key, values...); };

void Tell(Label* status, const std::string& text) {
    status->node->SetActive(!text.empty());
    status->SetText(text);
}

}  // namespace

void InviteCodePanel::OpenReferral() {
    if (AppPlatform::IsMobile)
        Open();
    else
        InviteFriendPanel::Open();
}

void InviteCodePanel::Build() {
    AddBackdrop(true);
    Rect* window = Kit::AddPanel(canvas, "Window", {}, {.sizeDelta = {900, 860}});
    auto* column = Add<Column>(window, "Column", {.padding = {32, 32, 28, 28}, .spacing = 16, .expand = Axes::Width},
                               {.at = Fill()});
    const auto text = [](Parent parent, const char* name, float size, Colour colour, float height) {
        Label* label = CreatorUi::NewLabel(name, parent, "", size, colour, height);
        label->Edit()->balanced = true;
        return label;
    };
    const auto centred = [](Label* label) {
        label->Edit()->align = Align::Centre;
        return label;
    };
    const auto fixed = [](Label* label, const char* key) {
        label->SetText(key);
        return Kit::Localise(label);
    };
    const auto section = [&](const char* name, const char* headerKey) {
        Image* card = CreatorUi::NewCard(name, column, CreatorUi::Row, 18);
        card->Also<Column>({.padding = {24, 24, 18, 18}, .spacing = 10, .expand = Axes::Width});
        fixed(text(card, "Header", 28, CreatorUi::Brand, 38), headerKey)->Edit()->bold = true;
        return card;
    };

    Kit::Localise(Kit::AddPanelTitle(column, "People", Look::Candy, "inviteCode.title"));
    fixed(text(column, "Intro", 24, CreatorUi::Muted, 34), "inviteCode.intro");

    Image* invite = section("Invite", "inviteCode.inviteHeader");
    inviteBody = text(invite, "Body", 23, CreatorUi::TextColor, 52);
    codeLabel = centred(text(invite, "Code", 54, CreatorUi::Amber, 66));
    codeLabel->Edit()->bold = true;
    codeLabel->Edit()->markup = false;
    codeLabel->Edit()->letterSpacing = 0.18f;
    shareButton = Kit::Localise(Kit::AddPanelButton(
        invite, {.text = "inviteCode.share", .name = "Share", .back = CreatorUi::Accent, .letters = 26},
        {.minimum = {.height = 64}}));
    inviteStatus = centred(text(invite, "Status", 22, CreatorUi::Muted, 26));

    Image* redeem = section("Redeem", "inviteCode.redeemHeader");
    redeemBody = text(redeem, "Body", 23, CreatorUi::TextColor, 52);
    auto* line = Add<Row>(redeem, "Line", {.spacing = 12, .expand = Axes::Height},
                          {.minimum = {.height = 64}, .flexible = {.height = 0}});
    codeField = Kit::AddField(line, "Input", "inviteCode.placeholder", {.flexible = {.width = 1}});
    Kit::Localise(codeField->placeholder);
    codeField->Edit()->limit = CodeLength;
    codeField->Edit()->filter = &OnlyUpperCase;
    codeField->label->Edit()->size = codeField->placeholder->Edit()->size = 30;
    CreatorUi::StyleInput(codeField);
    redeemButton = Kit::Localise(Kit::AddPanelButton(
        line, {.text = "inviteCode.redeem", .name = "Redeem", .back = CreatorUi::Good, .letters = 26}));
    CreatorUi::SetWidth(redeemButton, 220);
    redeemStatus = centred(text(redeem, "Status", 22, CreatorUi::Muted, 26));

    AddRect(column, "Room", {.flexible = {.height = 1}});
    auto* footer = Add<Row>(column, "Footer", {.align = Align::Centre});
    Button* close = Kit::Localise(
        Kit::AddPanelButton(footer, {.text = "common.close", .name = "Close", .back = CreatorUi::Inset, .letters = 26},
                            {.minimum = {.height = 60}}));
    CreatorUi::SetWidth(close, 240);

    shareButton->SetClick([this] { Share(); });
    redeemButton->SetClick([this] { Redeem(); });
    close->SetClick([this] { Close(); });
    OnUntilDestroyed(codeField->Submitted, [this] { Redeem(); });
    OnUntilDestroyed(ReferralReward::Changed, [this] {
        if (IsOpen()) ShowTexts();
    });
}

void InviteCodePanel::ShowTexts() {
    inviteBody->SetText(T(ReferralReward::Unlocked() ? "inviteCode.inviteDone" : "inviteCode.inviteBody"));
    codeLabel->SetText(code);
    redeemBody->SetText(redeemedCode.empty() ? T("inviteCode.redeemBody", maxAgeDays)
                                             : T("inviteCode.redeemDone", WithoutMarks(redeemedCode)));
    ShowButtons();
}

void InviteCodePanel::ShowButtons() {
    shareButton->node->SetActive(!ReferralReward::Unlocked());
    codeField->node->Parent()->SetActive(redeemedCode.empty());
    Kit::SetUsable(shareButton, !busy);
    Kit::SetUsable(redeemButton, !busy);
    codeField->rect->Edit()->interactable = !busy;
}

void InviteCodePanel::Opened() {
    if (std::exchange(owner, LocalPlayer::Id()) != LocalPlayer::Id()) {
        code.clear();
        redeemedCode.clear();
    }
    busy = false;
    Tell(inviteStatus, "");
    Tell(redeemStatus, "");
    ShowTexts();
    Fetch();
}

void InviteCodePanel::Fetch() {
    TovrikBackend::Instance()->FetchInviteCode(WhileOpen([this](const InviteCodeState& state) {
        if (!state.ok) return;
        code = state.code;
        if (redeemedCode.empty()) redeemedCode = state.redeemedCode;  // it may have been asked before the code was used
        if (state.maxAgeDays > 0) maxAgeDays = state.maxAgeDays;
        ShowTexts();
    }));
}

void InviteCodePanel::SetBusy(bool isBusy) {
    busy = isBusy;
    ShowButtons();
}

void InviteCodePanel::Share() {
    if (busy) return;
    SetBusy(true);
    Tell(inviteStatus, T("inviteCode.working"));
    TovrikBackend::Instance()->ShareInviteCode(WhileOpen([this](const std::string& given) {
        SetBusy(false);
        if (given.empty()) return Tell(inviteStatus, T("inviteCode.shareFailed"));
        code = given;
        ShowTexts();
        const std::string message = T("inviteCode.message", Deployment::Current().mobileLinksUrl, code);
        const bool isShared = NativeShare::ShareText(message, T("inviteCode.shareTitle"));
        Tell(inviteStatus, T(isShared ? "inviteCode.shared" : "inviteCode.copied"));
    }));
}

void InviteCodePanel::Redeem() {
    if (busy) return;
    const std::string typed = codeField->Text();
    if (typed.size() != CodeLength) return Tell(redeemStatus, T("inviteCode.redeemShort"));
    SetBusy(true);
    Tell(redeemStatus, T("inviteCode.working"));
    TovrikBackend::Instance()->RedeemInviteCode(typed, WhileOpen([this, typed](RedeemResult result) {
                                                    if (result == RedeemResult::Granted) redeemedCode = typed;
                                                    if (result == RedeemResult::Already) Fetch();  // which one
                                                    busy = false;
                                                    Tell(redeemStatus, TextOf(result));
                                                    ShowTexts();
                                                }));
}

std::string InviteCodePanel::TextOf(RedeemResult result) const {
    switch (result) {
        case RedeemResult::Granted: return T("inviteCode.redeemOk");
        case RedeemResult::Unknown: return T("inviteCode.redeemUnknown");
        case RedeemResult::Used: return T("inviteCode.redeemUsed");
        case RedeemResult::Self: return T("inviteCode.redeemSelf");
        case RedeemResult::Already: return T("inviteCode.redeemAlready");
        case RedeemResult::TooOld: return T("inviteCode.redeemTooOld", maxAgeDays);
        case RedeemResult::SameDevice: return T("inviteCode.redeemSameDevice");
        case RedeemResult::Unreachable: break;
    }
    return T("inviteCode.unreachable");
}

}  // namespace tovrik
