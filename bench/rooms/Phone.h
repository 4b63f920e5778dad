// One player's phone in an evening of rooms_live: a process with the game from the lobby to the results and back, whose
// clock and whose line belong to the evening.
#pragma once
#include <array>
#include <span>
#include <string>

#include "engine/base/Files.h"
#include "gameplay/RoundPhase.h"

namespace tovrik {

struct Phone {
    static constexpr int InVote = 100;  // as a phase: the results are on the screen

    using Code = std::array<char, 16>;
    // The evening asks for each frame...
    struct Wish {
        double seconds;  // since the last one
        Code code;       // of the room to enter; none: this one opens it
    };
    // ... and hears what came of it.
    struct Sight {
        int phase, round, performer;
        bool isHost, isInGame, isOver;
        Code code;
    };

    int number = 0;
    std::uint64_t seed = 0;
    RoomMode mode = RoomMode::Classic;
    bool wantsAnotherGame = true;
    Path folder;   // for its data, its log, and what it knows in the end
    Path relay;    // a socket there
    int line = 0;  // to the evening

    // Becomes the program, which may be another build of the game, and there this phone.
    [[noreturn]] void StartAs(const char* program) const;
    static void RunIfAsked(std::span<const char* const> arguments);

private:
    [[noreturn]] void Run() const;
};

}  // namespace tovrik
