// A room's mode, as the second letter of its session name tells it, and how many players each mode takes.
#pragma once
#include <string>
#include <string_view>

#include "gameplay/RoundPhase.h"
#include "networking/online/CodeLetters.h"

namespace tovrik {

class RoomModeCode {
public:
    static constexpr std::size_t Index = 1;
    static constexpr std::string_view ClassicLetters = CodeLetters::FirstHalf, VersusLetters = CodeLetters::SecondHalf;

    static RoomMode ForLetter(char letter);
    static RoomMode ForSessionName(std::string_view sessionName);  // classic for a name too short to tell
    static char RandomLetterFor(RoomMode mode);

    static int MinPlayersFor(RoomMode mode) { return mode == RoomMode::Versus ? 2 : 1; }
    static int MaxPlayersFor(RoomMode mode) { return mode == RoomMode::Versus ? 4 : 5; }
    static std::string NameOf(RoomMode mode);  // in the player's language

    static bool Check(std::string_view codeAlphabet);  // whether each of its letters tells one mode; logs what doesn't
};

}  // namespace tovrik
