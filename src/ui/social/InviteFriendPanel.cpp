#include "ui/social/InviteFriendPanel.h"

#include "backend/ReferralReward.h"
#include "backend/TovrikBackend.h"
#include "core/Deployment.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Markup.h"
#include "engine/interface/RowsInSight.h"
#include "engine/interface/Shapes.h"
#include "engine/interface/Widgets.h"
#include "localization/Localized.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

static constexpr float RowHeight = 60;

static std::string T(const char* key) { return Localized::Get(key); }

// ---- How it looks ----

void InviteFriendPanel::Build() {
    AddBackdrop();
    window = Kit::AddPanel(canvas, "Card", {.guest = "Pingo"}, {.sizeDelta = {760, 740}});
    window->Edit()->fit = Axes::Height;
    auto* column = window->Also<Column>({.padding = {44, 44, 32, 36}, .spacing = 16, .expand = Axes::Width});
    Kit::Localise(Kit::AddPanelTitle(column, "People", Look::Sky, "referral.title"));
    message = Add<Label>(column, "Message",
                         {.size = 24, .colour = Look::Panel::Text, .align = Align::Centre, .balanced = true},
                         {.minimum = {.height = 90}});
    search = Kit::AddField(column, "Search", "common.search", {.minimum = {.height = 60}});
    Kit::Localise(search->placeholder);
    CreatorUi::StyleInput(search);
    OnUntilDestroyed(search->Changed, [this](const std::string& text) { Search(text); });
    auto* area = Add<ScrollView>(column, "ScrollView", {}, {.minimum = {.height = 324}, .clipFade = {0, 24}});
    area->content->node->name = "List";
    area->content->Also<Column>({.spacing = 8, .expand = Axes::Width});
    list = area->content;

    auto* footer = Add<tovrik::Row>(column, "Footer", {.spacing = 18, .expand = Axes::Width});
    const auto add = [&](const char* name, Colour back) {
        return Kit::AddPanelButton(footer, {.name = name, .back = back, .letters = 24},
                                   {.minimum = {.height = 64}, .preferred = {.width = 0}});
    };
    Button* close = add("Close", Look::Panel::Neutral);
    Kit::SetCaption(close, "common.close");
    Kit::Localise(close)->SetClick([this] { Close(); });
    confirm = add("Confirm", Look::Panel::Accent);
    confirm->SetClick([this] {
        if (ReferralReward::PendingFriend().empty())
            Invite();
        else
            AskToCancel();
    });
    OnUntilDestroyed(ReferralReward::Changed, [this] {
        told = {};
        isSharing = false;
        Refresh();
    });
}

void InviteFriendPanel::Opened() {
    told = {};
    isSharing = false;
    search->SetTextQuietly("");
    ListFriends();
    list->Find<ScrollView>(In::Parents, WithInactive)->SetPosition({});
    Refresh();
}

void InviteFriendPanel::Refresh() {
    if (!IsOpen()) return;
    const std::string pending = ReferralReward::PendingFriend();
    const bool isDone = ReferralReward::Unlocked(), isWaiting = !isDone && !pending.empty();
    const bool isPicking = !isDone && !isWaiting && FriendServices::Available() && !friends.empty();
    if (!told.key.empty())
        message->SetText(Localized::Format(told.key, told.name));
    else if (isDone)
        message->SetText(T("referral.done"));
    else if (isWaiting)
        message->SetText(Localized::Format("referral.waiting", NameOf(pending)));
    else if (isPicking)
        message->SetText(T("referral.pick"));
    else
        message->SetText(T(FriendServices::Available() ? "referral.noFriends" : "referral.noSteam"));

    window->node->Child("Guest")->SetActive(!isPicking);  // there is room for it then
    search->node->SetActive(isPicking);
    list->node->Parent()->SetActive(isPicking);
    confirm->node->SetActive(isPicking || (isWaiting && !isSharing));
    Kit::SetCaption(confirm, T(isAsking ? "common.searching" : isWaiting ? "referral.cancel" : "referral.send"));
    Kit::SetUsable(confirm, !isAsking && (isWaiting || picked != Nobody));
}

void InviteFriendPanel::Tell(std::string key, std::string name) {
    told = {std::move(key), std::move(name)};
    Refresh();
}

// ---- The friends ----

// Rows stay from one opening to the next while the platform tells the same.
void InviteFriendPanel::ListFriends() {
    if (picked != Nobody) Pick(picked);
    std::vector<PlatformFriend> now = FriendServices::ListFriends();
    if (now == friends) return Search("");
    friends = std::move(now);
    for (Node* row : list->node->Children()) row->Destroy();
    rows.clear();
    rows.reserve(friends.size());
    for (const PlatformFriend& one : friends) {
        Rect* rect = AddRect(list, "Friend_" + one.id, {.minimum = {.height = RowHeight}});
        RowsInSight::Of(list)->Fill(rect, [this, place = rows.size()] { FillRow(place); });
        rows.push_back({Folded(one.name), rect});
    }
}

void InviteFriendPanel::FillRow(std::size_t place) {
    Row& row = rows[place];
    row.rect->Also<Button>({.pressed = Rgb(0xC8C8C8)})->SetClick([this, place] { Pick(place); });
    row.rect->Also<Image>({.picture = Shapes::RoundedBox(14)});
    row.name = CreatorUi::NewName("Name", row.rect, friends[place].name, 24, {}, 0);
    row.name->rect->Edit()->at = Fill(Margins(18, 0));
    row.name->Edit()->bold = true;
    PaintRow(place);
}

void InviteFriendPanel::PaintRow(std::size_t place) const {
    const Row& row = rows[place];
    if (!row.name) return;
    const bool isPicked = place == picked;
    row.rect->node->Find<Image>()->SetTint(isPicked ? Look::Panel::Amber : Look::Panel::Inset);
    row.name->SetColour(isPicked ? Look::Ink : friends[place].inGame ? Look::Panel::Amber : Look::Panel::Text);
}

void InviteFriendPanel::Pick(std::size_t place) {
    const std::size_t before = std::exchange(picked, place == picked ? Nobody : place);
    if (before != Nobody) PaintRow(before);
    PaintRow(place);
    Tell("");
}

void InviteFriendPanel::Search(const std::string& text) {
    const std::string wanted = IsBlank(text) ? "" : Folded(text);
    for (const Row& row : rows) row.rect->node->SetActive(row.searched.find(wanted) != std::string::npos);
}

std::string InviteFriendPanel::NameOf(const std::string& friendId) const {
    const auto known = std::ranges::find(friends, friendId, &PlatformFriend::id);
    return NameWithoutMarks(known == friends.end() ? friendId : known->name);
}

// ---- The invitation ----

// What the backend answers is shown only in the opening that asked.
template <class F> auto InviteFriendPanel::Ask(F show) {
    isAsking = true;
    Tell("");
    return WhileAlive(this, [this, show = WhileOpen(std::move(show))](auto answer) {
        isAsking = false;
        Refresh();
        show(answer);
    });
}

void InviteFriendPanel::Invite() {
    const Ref<TovrikBackend> backend = TovrikBackend::Instance();
    if (isAsking || picked == Nobody || !backend) return;
    const PlatformFriend invited = friends[picked];
    backend->InviteFriend(invited.id, Ask([this, invited](InviteResult result) {
                              if (result == InviteResult::Sent) return Share(invited);
                              if (result == InviteResult::AlreadyPlayer)
                                  return Tell("referral.alreadyPlayer", NameWithoutMarks(invited.name));
                              Tell("referral.failed");
                          }));
}

void InviteFriendPanel::Share(const PlatformFriend& invited) {
    const std::string name = NameWithoutMarks(invited.name);
    Device().SetClipboard(Localized::Format("referral.dmMessage", Deployment::Current().desktopStorePageUrl));
    isSharing = true;
    if (!FriendServices::CanOpenChat()) return Tell("referral.dmCopied", name);
    Tell("referral.dmOpening", name);
    chat = Start(OpenChat(invited.id, name));
}

Routine<> InviteFriendPanel::OpenChat(std::string friendId, std::string name) {
    co_await RealSeconds(ChatDelaySeconds);
    Tell(FriendServices::OpenChatWith(friendId) ? "referral.dmOpened" : "referral.dmCopied", name);
}

void InviteFriendPanel::AskToCancel() {
    if (isAsking || ConfirmDialog::IsWallUp()) return;
    ConfirmDialog::Ask(T("referral.cancelTitle"),
                       Localized::Format("referral.cancelBody", NameOf(ReferralReward::PendingFriend())),
                       T("referral.cancelConfirm"), T("referral.cancelKeep"), WhileOpen([this] { CancelInvite(); }));
}

void InviteFriendPanel::CancelInvite() {
    const Ref<TovrikBackend> backend = TovrikBackend::Instance();
    if (isAsking || !backend) return;
    if (picked != Nobody) Pick(picked);
    backend->CancelInvite(Ask([this](bool isCancelled) {
        if (!isCancelled) Tell("referral.cancelFailed");
    }));
}

}  // namespace tovrik
