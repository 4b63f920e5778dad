#include "ui/flow/MainMenuScreen.h"

#include "backend/TovrikBackend.h"
#include "backend/TovrikLink.h"
#include "backend/TovrikProfile.h"
#include "engine/base/Text.h"
#include "ui/flow/LanguagePanel.h"

namespace tovrik {

std::string MainMenuScreen::Normalize(std::string_view code) {
    std::string kept;
    while (!code.empty())
        if (const char32_t letter = NextLetter(code); IsLetter(letter) || IsDigit(letter)) AppendUtf8(kept, letter);
    return ToUpper(kept);
}

void MainMenuScreen::Created() {
    look.playButton->SetClick([this] { OpenJoinPanel(); });
    look.soloButton->SetClick(&MainMenuScreen::OnSolo);
    look.settingsButton->SetClick(&LanguagePanel::Show);
    look.quitButton->SetClick(&UIScreen::QuitGame);
    if (look.joinRandomButton) look.joinRandomButton->SetClick(&MainMenuScreen::OnJoinRandom);
    for (Button* close : look.joinCloseButtons) close->SetClick([this] { CloseJoinPanel(); });
    if (look.joinCodeButton) look.joinCodeButton->SetClick([this] { OnJoinByCode(); });
    if (look.joinCodeField) OnUntilDestroyed(look.joinCodeField->Submitted, [this] { OnJoinByCode(); });
    if (look.createRoomButton) look.createRoomButton->SetClick([this] { OnCreateRoom(); });
}

void MainMenuScreen::Started() {
    CloseJoinPanel();
    look.versionLabel->SetText("v" + Application::Version() + (GameSession::IsPlaytest() ? " (playtest)" : ""));
    OnUntilDestroyed(Session()->LocalIdentityChanged, &AdoptAccountState);
    AdoptAccountState();
    if (const Ref<TovrikBackend> backend = TovrikBackend::Instance()) backend->RefreshGeneralSettings();
}

void MainMenuScreen::AdoptAccountState() {
    TovrikLink::AdoptOnceAtLaunch();
    TovrikProfile::PullOnceAtLaunch();
}

// ---- The way into a room ----

void MainMenuScreen::OpenJoinPanel() { OpenLegacyJoinPanel(); }

void MainMenuScreen::OpenLegacyJoinPanel() {
    if (!look.joinPanel) return OnJoinRandom();
    look.joinPanel->node->SetActive(true);
    if (!look.joinCodeField) return;
    look.joinCodeField->SetText("");
    look.joinCodeField->Focus();
}

void MainMenuScreen::CloseJoinPanel() {
    if (look.joinPanel) look.joinPanel->node->SetActive(false);
}

void MainMenuScreen::OnJoinRandom() {
    Session()->SetMode(GameMode::Multiplayer);
    Session()->SetRoomIntent(RoomIntent::JoinRandom);
    GoTo(SceneNames::Matchmaking);
}

void MainMenuScreen::OnBrowserJoin(const std::string& code) {
    if (code.empty()) return;
    Session()->SetMode(GameMode::Multiplayer);
    Session()->SetRoomIntent(RoomIntent::JoinByCode);
    Session()->SetRoomCodeToJoin(code);
    GoTo(SceneNames::Matchmaking);
}

void MainMenuScreen::OnJoinByCode() { OnBrowserJoin(Normalize(look.joinCodeField ? look.joinCodeField->Text() : "")); }

void MainMenuScreen::OnCreateRoom() {
    Session()->SetPrizeWanted(0);
    OnModeChosen(RoomMode::Classic);
}

void MainMenuScreen::OnModeChosen(RoomMode mode) {
    Session()->SetMode(GameMode::Multiplayer);
    Session()->SetRoomIntent(RoomIntent::CreateRoom);
    Session()->SetRoomModeWanted(mode);
    Session()->SetRoomShouldBePublic(true);
    GoTo(SceneNames::Matchmaking);
}

void MainMenuScreen::OnSolo() {
    Session()->SetMode(GameMode::Solo);
    GoTo(SceneNames::Solo);
}

}  // namespace tovrik
