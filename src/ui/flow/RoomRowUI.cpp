#include "ui/flow/RoomRowUI.h"

#include <algorithm>

#include "backend/RoomPrizes.h"
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/interface/RectTweens.h"
#include "localization/Localized.h"
#include "networking/RoomInfos.h"
#include "networking/online/RoomMemories.h"
#include "networking/online/RoomModeCode.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/toolkit/CoinText.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

RoomRowUI* RoomRowUI::AddTo(Parent list) {
    return AddRect(list, "RoomRow", {.minimum = {.height = Height}, .preferred = {.height = Height}})
        ->node->Add<RoomRowUI>();
}

RoomState RoomRowUI::StateOf(const RoomListing& listing) {
    if (RejectedRooms::Contains(listing.sessionName)) return RoomState::Refused;
    if (listing.lockedHere) return RoomState::OtherPlatform;
    if (listing.inProgress || StartedRooms::Contains(listing.sessionName)) return RoomState::InProgress;
    return RoomState::Open;
}

void RoomRowUI::Bind(const RoomListing& listing, Action onJoin, Action onLocked) {
    if (!parts.card) parts = AddRoomRow(node);
    const std::string& session = listing.sessionName;
    node->name = "Room_" + session;

    const RoomInfos::Entry* info = RoomInfos::Of(listing);
    const bool isFriend = RoomInfos::IsFriendHost(info);
    ShowHost(info && !info->hostName.empty() ? info->hostName : listing.code, info ? info->description : "");
    parts.friendMark->node->SetActive(isFriend);
    ShowCountry(listing.country);
    ShowMode(listing.mode);
    ShowFrame(listing.mode, isFriend);
    ShowPrize(RoomPrizes::For(session, listing.hostId));
    parts.players->SetText(Format("{0}/{1}", listing.playerCount, listing.maxPlayers));
    ShowJoin(StateOf(listing), std::move(onJoin), std::move(onLocked));
}

// Whoever wrote it: one line.
static std::string OnOneLine(const std::string& text) {
    std::u32string letters = ToLetters(text);
    std::ranges::replace_if(letters, IsControl, U' ');
    return ToUtf8(letters);
}

void RoomRowUI::ShowHost(const std::string& host, const std::string& description) const {
    const std::string name = OnOneLine(host), said = RoomInfos::Clean(description);
    parts.host->SetText(IsBlank(name) ? "—" : name);
    parts.description->rect->Parent()->node->SetActive(!said.empty());
    if (!said.empty()) parts.description->SetText("\"" + said + "\"");
}

void RoomRowUI::ShowCountry(const std::string& iso) const { ShowFlag(parts.flag, iso, 0.55f); }

void RoomRowUI::ShowMode(RoomMode mode) const {
    const bool isVersus = mode == RoomMode::Versus;
    parts.modeBadge->SetTint(isVersus ? Rgb(0x8E3CF0) : Rgb(0x1E1E43));
    auto icon = parts.modeIcon->Edit();
    icon->picture = Kit::Icon(isVersus ? "Swords" : "Star");
    icon->tint = isVersus ? Rgb(0xFFFFFF) : Rgb(0xFFD140);
    parts.mode->SetText(RoomModeCode::NameOf(mode));
}

void RoomRowUI::ShowFrame(RoomMode mode, bool isFriend) const {
    const Colour own = mode == RoomMode::Versus ? Rgb(0x8E3CF0) : Rgb(0x3A4AB8);
    parts.frame->SetTint(isFriend ? Look::Panel::Amber : own);
}

void RoomRowUI::ShowPrize(int amount) const {
    const bool hasPrize = amount > 0;
    parts.prizeBadge->SetTint(hasPrize ? Rgb(0xE7C02D) : Rgb(0x12163A));
    parts.coin->SetTint(Rgb(0xFFFFFF, hasPrize ? 1 : 0.45f));
    parts.prize->SetText(hasPrize ? "+" + AmountText(amount) : "0");
    parts.prize->SetColour(hasPrize ? Look::Ink : Rgb(0x8C95D9));
    parts.explainPrize->rect->Edit()->blocksPointers = hasPrize;
    parts.explainPrize->SetClick([amount] {
        if (amount > 0) ExplainPrize(amount);
    });
}

void RoomRowUI::ExplainPrize(int amount) {
    ConfirmDialog::Tell(Localized::Get("prize.rowTitle"), Localized::Format("prize.rowBody", CoinText(amount)),
                        Localized::Get("common.ok"));
}

void RoomRowUI::ShowJoin(RoomState state, Action onJoin, Action onLocked) const {
    const bool isOpen = state == RoomState::Open, isLocked = state == RoomState::OtherPlatform;
    Node* content = parts.join->node->Child("Content");
    auto* caption = content->Child<Label>("Label");
    caption->SetText(Localized::Get(isOpen     ? "browser.join"
                                    : isLocked ? "browser.otherPlatform"
                                               : "browser.inProgress"));
    caption->SetColour(isOpen ? Look::Panel::Text : Rgb(0xA0A4C0));
    CreatorUi::SetBack(parts.join, isOpen ? Look::Panel::Accent : Rgb(0x3A3E5C));
    content->SetActive(!isLocked);  // the lock says it; pressed, it explains itself
    parts.lock->node->SetActive(isLocked);

    auto edit = parts.join->rect->Edit();
    edit->interactable = isOpen || isLocked;
    edit->alpha = state == RoomState::Refused ? 0 : 1;
    Action action = isOpen ? std::move(onJoin) : isLocked ? std::move(onLocked) : nullptr;
    parts.join->SetClick([action = std::move(action)] {
        if (action) action();
    });
}

void RoomRowUI::PlayEntry(double delay) {
    if (entry) entry->Kill();
    Rect* card = parts.card->rect;
    card->SetAlpha(0);
    card->SetPosition({-SlideFrom, 0});
    card->Edit()->blocksPointers = false;
    entry = Sequence(this, {.realTime = true})
                .Wait(std::max(delay, 0.0))
                .Call([card] { card->Edit()->blocksPointers = true; })
                .Append(MoveTo(card, {0, 0}, {.seconds = SlideSeconds, .ease = Ease::OutCubic}))
                .Join(FadeTo(card, 1, {.seconds = SlideSeconds * 0.7}));
}

void RoomRowUI::SetInSight(bool isInSight) {
    const float alpha = isInSight ? 1 : 0;
    if (node->rect->Get().alpha != alpha) node->rect->SetAlpha(alpha);  // asked of a thousand rows in one frame
}

}  // namespace tovrik
