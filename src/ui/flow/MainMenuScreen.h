// The main menu. What the player chooses here becomes the request that the session carries to the next scene.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "ui/flow/MainMenuLayout.h"
#include "ui/toolkit/UIScreen.h"

namespace tovrik {

class MainMenuScreen final : public UIScreen {
public:
    explicit MainMenuScreen(MainMenu l) : look(std::move(l)) {}

    // A room's code as it was meant: its letters and digits, in capitals.
    static std::string Normalize(std::string_view code);

    void OpenLegacyJoinPanel();  // for whoever has been told a code; without that panel, chance decides at once

    // The player's own packs are among today's selection, for which the backend has granted so many RokiBucks.
    static void AnnounceSpotlight(const std::vector<std::string>& titles, int granted);

private:
    void Created() override;
    void Started() override;

    static void AdoptAccountState();
    static Routine<> AwaitSettings();
    void RefreshPlayerName();
    void RefreshInfoButton();
    void RefreshInviteButton();
    void RefreshCreatorButton();
    void ShowCreatorLock(bool locked);
    static void CelebrateSpotlight(const std::vector<std::string>& titles);

    void OpenJoinPanel();
    void CloseJoinPanel();

    static void OnJoinRandom();
    static void OnBrowserJoin(const std::string& code);
    void OnJoinByCode();
    void OnCreateRoom();
    void OnModeChosen(RoomMode mode);
    static void OnSolo();

    const MainMenu look;
    Image* creatorLock = nullptr;
};

}  // namespace tovrik
