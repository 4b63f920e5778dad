// The seats at a table: below each character stands a card with its player's name.
#pragma once
#include <functional>
#include <string>

#include "engine/interface/Layout.h"
#include "engine/interface/Widgets.h"
#include "gameplay/TeamTable.h"

namespace tovrik {

struct SeatLook {
    std::string name, level, status;  // without a level or a status, their places aren't shown
    Colour statusColour = Rgb(0x73F299);
    TeamSide team = TeamSide::None;
    bool isStatusLong = false;  // two lines
    bool isLocal = false, isHost = false, isOnPhone = false;
    bool isRemoving = false;                 // one more press sends the player away
    std::function<void()> remove{}, swap{};  // without one there is no such button
};

// A card stays as long as its player does: a press that began on one of its buttons never ends on somebody else's.
struct Seat {
    Rect* card;
    Label *name, *level, *status;
    Rect* voice;  // the speech bubble beside the head; clear until the player is heard
    Rect *crown, *phone;
    Button *remove, *swap;
    void Show(const SeatLook& look) const;  // all but the voice
};

namespace Seats {

inline constexpr Vec2 Card{246, 150};
inline constexpr float Pitch = 262, Gap = Pitch - Card.x, Versus = 112;
inline constexpr Vec2 Middle{-250, 44};  // of all seats, from the middle of the screen's lower edge

// How far from the middle of all a seat lies, and its character stands; of two teams, the first two seats are red.
constexpr float OffsetOf(int seat, bool isVersus = false) {
    if (!isVersus) return float(seat - 2) * Pitch;
    constexpr float inner = Versus / 2 + Gap + Card.x / 2;
    return seat < 2 ? -inner - float(1 - seat) * Pitch : inner + float(seat - 2) * Pitch;
}

}  // namespace Seats

Row* AddRoster(Parent canvas);
Seat AddSeat(Parent roster, const SeatLook& look);
Button* AddFreeSeat(Parent roster, bool isFirst, std::function<void()> invite);  // the first one says what it is for
void AddVersusSign(Parent roster);                                               // between two teams

// Over their heads.
struct TeamNames {
    Rect *red = nullptr, *blue = nullptr;
    void Centre(Parent roster, const Rect* sign) const;  // over who sits on either side of the sign
};
TeamNames AddTeamNames(Parent canvas);

}  // namespace tovrik
