#include "ui/flow/LobbyRoomDescription.h"

#include "backend/TovrikBackend.h"
#include "core/session/GameSession.h"
#include "engine/base/Settings.h"
#include "localization/Localized.h"
#include "networking/RoomInfos.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

static void TellBrowser(const std::string& session, const std::string& text) {
    RoomInfos::SetLocal(session, GameSession::Instance()->LocalPlayerName(), text);
}

std::string LobbyRoomDescription::Saved() { return RoomInfos::Clean(Settings::GetText(PrefKey)); }

void LobbyRoomDescription::SetSaved(const std::string& description) {
    Settings::SetText(PrefKey, RoomInfos::Clean(description));
    Settings::Save();
}

void LobbyRoomDescription::Initialise(INetworkService* room) {
    network = room;
    if (network) visibilityChange = network->RoomVisibilityChanged.On([this] { Publish(); });
    OnUntilDestroyed(field->Changed, [this] { RefreshConfirm(); });
    OnUntilDestroyed(field->Submitted, [this] { Commit(); });
    confirmButton->SetClick([this] { Commit(); });
    field->rect->Edit()->interactable = IsHost();
    if (IsHost()) {
        field->SetTextQuietly(Saved());
        Publish();
    }
    RefreshConfirm();
}

void LobbyRoomDescription::RefreshConfirm() {
    Kit::SetUsable(confirmButton, IsHost() && RoomInfos::Clean(field->Text()) != Saved());
}

void LobbyRoomDescription::Commit() {
    if (!IsHost()) return;
    const std::string text = RoomInfos::Clean(field->Text());
    field->SetTextQuietly(text);
    SetSaved(text);
    Publish();
    RefreshConfirm();
}

void LobbyRoomDescription::Publish() {
    if (!IsHost() || network->SessionName().empty()) return;
    const Publication next{network->SessionName(), Saved(), network->IsRoomPublic()};
    if (published == next) return;
    published = next;
    if (next.isPublic) TellBrowser(next.session, next.text);
    const Ref<TovrikBackend> backend = TovrikBackend::Instance();
    if (!backend) return;
    backend->PublishRoomInfo(next.session, next.isPublic, next.text,
                             [self = Ref(this), next](RoomInfoAnswer answer, const std::string& kept) {
                                 if (answer == RoomInfoAnswer::Saved && kept != next.text) OnMasked(self, next, kept);
                                 if (answer == RoomInfoAnswer::Refused) OnRefused(self, next);
                             });
}

void LobbyRoomDescription::Replace(const std::string& sent, const std::string& kept) {
    if (RoomInfos::Clean(field->Text()) == sent) field->SetTextQuietly(kept);
    RefreshConfirm();
}

void LobbyRoomDescription::OnMasked(Ref<LobbyRoomDescription> self, const Publication& sent, const std::string& kept) {
    if (Saved() == sent.text) SetSaved(kept);
    if (self && self->published.text != sent.text) return;  // the host has written something else meanwhile
    if (self) self->published.text = RoomInfos::Clean(kept);
    if (sent.isPublic) TellBrowser(sent.session, kept);
    if (self) self->Replace(sent.text, kept);
}

void LobbyRoomDescription::OnRefused(Ref<LobbyRoomDescription> self, const Publication& sent) {
    if (sent.text.empty()) return;  // the same again would be refused for ever
    if (Saved() == sent.text) SetSaved("");
    if (self) {
        self->Replace(sent.text, "");
        self->published = {};
        self->Publish();
    }
    if (ConfirmDialog::IsWallUp()) return;  // it must stay
    ConfirmDialog::Tell(Localized::Get("lobby.descriptionRefusedTitle"), Localized::Get("lobby.descriptionRefusedBody"),
                        Localized::Get("common.ok"));
}

}  // namespace tovrik
