// Opens or enters a room and plays its games, without the lobby's screen.
#pragma once
#include <string>

#include "engine/scene/Objects.h"
#include "gameplay/RoundController.h"

namespace tovrik {

class RoomVisit final : public Component {
public:
    explicit RoomVisit(std::string roomCode = {}) : code(std::move(roomCode)) {}  // empty: opens one

    void StartGame();                                       // for the host
    RoundController* Game() const { return game; }          // none in the lobby
    const std::string& Trouble() const { return trouble; }  // why there is no room; ready to be shown
    Event<> GameStarted;  // its scene is there, and begins in the next frame

private:
    void Created() override;
    void Play();

    const std::string code;
    std::string trouble;
    Ref<RoundController> game;
};

}  // namespace tovrik
