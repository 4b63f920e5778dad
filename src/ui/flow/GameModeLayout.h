// The choice between everyone for themselves and two teams, with what the winner may get.
#pragma once
#include <functional>
#include <string>

#include "engine/interface/Widgets.h"

namespace tovrik {

struct GameModeLook {
    Button* backdrop;
    Rect* window;
    Label *title, *intro;
    struct Mode {
        Button* card;
        Label *title, *body, *size;
    } classic, versus;
    Rect* prize;  // the whole row; hidden while there are no prizes
    InputField* amount;
    Label* balance;
    Button *explainPrize, *close;
};
GameModeLook AddGameModePanel(Parent canvas);

}  // namespace tovrik
