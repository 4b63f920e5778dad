// What the screen of a game looks like: its widgets, each at its place.
#pragma once
#include <string>

#include "ui/game/CardItemUI.h"
#include "ui/game/GameScreen.h"

namespace tovrik {

// The whole screen, for the scene's round engine. It begins the game in its first frame.
GameScreen* AddGameScreen(Node* scene, RoundController* round);

// Its pieces.
PerformanceBar* AddPerformanceBar(Parent canvas);
CardItemUI* AddPlayerCard(Parent hand, const std::string& name);
Rect* AddHandOfCards(Parent canvas);  // of the session's game
WheelOfFortune* AddWheel(Parent parent, const Place& at);

}  // namespace tovrik
