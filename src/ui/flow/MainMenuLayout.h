// The main menu: the way into a game at the lower right, the player at the upper left.
#pragma once
#include <vector>

#include "engine/interface/Widgets.h"
#include "ui/toolkit/Look.h"

namespace tovrik {

class CardItemUI;
class VisibilityToggle;

struct MainMenu {
    Button *playButton, *soloButton, *settingsButton, *quitButton;
    Label* versionLabel;
    Button* createRoomButton = nullptr;  // from here on, any may be missing
    Button* themeCreatorButton = nullptr;
    Button* infoButton = nullptr;                  // the announcement
    Button* discordButton = nullptr;               // the community
    VisibilityToggle* visibilityToggle = nullptr;  // of a room to be created
    CardItemUI* playerCard = nullptr;
    Colour playerCardAccent = Look::Sky;
    Button* playerCardButton = nullptr;  // the whole card: another name
    Label* playerNameLabel = nullptr;    // only where there is no card

    // What one can still win, what one collects, and whom one brings along. Each is hidden until its panel shows it.
    Button *seasonButton = nullptr, *objectivesButton = nullptr, *leaderboardButton = nullptr;
    Button *skinsButton = nullptr, *aurasButton = nullptr, *revealsButton = nullptr;
    Button* referralButton = nullptr;   // invitation codes
    Button* halloweenButton = nullptr;  // the offer
    Label* halloweenTimer = nullptr;    // how long it still lasts

    // The small panel in which a code is typed, or chance decides, and what opens it.
    Button* openJoinPanelButton = nullptr;
    Rect* joinPanel = nullptr;
    Button *joinRandomButton = nullptr, *joinCodeButton = nullptr;
    InputField* joinCodeField = nullptr;
    std::vector<Button*> joinCloseButtons{};
};
MainMenu AddMainMenu(Parent canvas);

}  // namespace tovrik
