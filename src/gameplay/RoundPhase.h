// The phases of a round, the sides of a versus game, and the two modes of a room. The numbers travel between devices,
// and a peer's is cast as it comes.
#pragma once

namespace tovrik {

// NOLINTBEGIN(performance-enum-size)
enum class RoundPhase : int {
    Idle = 0,  // no round runs: before the game, and again once it is over
    Announce = 1,
    Reveal = 2,  // the reference sound plays
    Recording = 3,
    Playback = 4,
    PeerScoring = 5,  // never entered; the number stays taken
    RoundResults = 6,
    Wheel = 7,
    Intro = 8,
};

enum class TeamSide : int { None = 0, Blue = 1, Red = 2 };
enum class RoomMode : int { Classic = 0, Versus = 1 };
// NOLINTEND(performance-enum-size)

}  // namespace tovrik
