// The pieces of the lobby: who may come, what will be played, and the one thing to do next. Each gets its values handed
// in and gives back what is pressed or changes later; AddLobby puts them in their places.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/interface/Layout.h"
#include "engine/interface/Widgets.h"
#include "ui/flow/VisibilityToggle.h"

namespace tovrik {

// ---- Who may come: the room's code, to be shown, copied and read out ----
struct RoomTicketLook {
    std::string room, code;  // "Public room", and the code or what hides it
    bool isPublic = true;
    bool isHost = true;         // only the host may open and close the room, and describe it
    std::string description{};  // the host's own words
    int prize = 0;              // what the winner gets
};
struct RoomTicket {
    Rect *card, *prizeCorner;
    Label *room, *code, *copied, *prize;  // copied: told for a moment
    Button *reveal, *copy;
    VisibilityToggle* visibility;
    InputField* description = nullptr;
    Button* confirm = nullptr;  // keeps the description
    void ShowCode(const std::string& text, bool isClear) const;
    void ShowPrize(int amount) const;  // 0: there is none
};
RoomTicket AddRoomTicket(Parent canvas, const RoomTicketLook& look, const Place& at);

// ---- What will be played: rules and sound packs ----
struct RuleLook {
    std::string title, value;
    bool isOff = false;
    std::function<void()> change{};  // none: it can only be read
};
struct RulesCard {
    Rect* card;
    std::vector<Label*> values;
    void ShowValue(std::size_t rule, const std::string& value, bool isOff) const;
};
// As high as its rules need.
RulesCard AddRules(Parent canvas, const std::string& title, const std::vector<RuleLook>& rules, Place at);

struct PackCover {
    Picture picture;
    Colour colour;  // behind it
};
struct PacksLook {
    std::string title;  // how many there are, or what is missing
    std::vector<PackCover> covers;
    bool isHost = true;            // who chooses them
    std::function<void()> show{};  // none: there is nothing more to see
};
Rect* AddPacks(Parent canvas, const PacksLook& look, const Place& at);

// ---- What to do next: a bubble tells it, the button does it ----
struct NextStepLook {
    std::string hint;
    std::string caption{};  // a text's key; empty: there is nothing to do but wait, and `waiting` looks out for it
    std::string icon = "Play", waiting{};
    bool isReady = true;
};
struct NextStep {
    Rect* corner;
    Label* hint;
    Button* button;
    std::string icon;
    void Show(const std::string& text, bool isReady) const;
    void ShowRunning(const std::string& text, const std::string& progress) const;  // it was pressed and takes its time
};
NextStep AddNextStep(Parent canvas, const NextStepLook& look);

// ---- All of it ----
struct LobbyLook {
    RoomTicketLook room;
    PacksLook packs;
    std::string rulesTitle;
    std::vector<RuleLook> rules;
    NextStepLook next;
};
struct Lobby {
    RoomTicket room;
    Rect* packs;  // made anew when they change
    RulesCard rules;
    NextStep next;
    Row* roster;             // for seats
    Button *leave, *search;  // the latter for teammates, on desktops
};
Lobby AddLobby(Parent canvas, const LobbyLook& look);

}  // namespace tovrik
