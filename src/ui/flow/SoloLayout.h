// Playing alone: what there is to play today, and what will come.
#pragma once
#include <string>

#include "engine/interface/Widgets.h"

namespace tovrik {

struct Solo {
    Label* status;  // what the player's own character says
    Button *daily, *duel, *streak, *back;
};
Solo AddSolo(Parent canvas, const std::string& status);

}  // namespace tovrik
