// The bodies of what players tell each other during a round: takes, their scores, and the sounds to imitate.
#pragma once
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Files.h"

namespace tovrik {

struct RoundMessages {
    using Body = std::span<const std::uint8_t>;

    static constexpr std::size_t TakeHeaderBytes = 8;
    struct Take {
        int token = -1, round = -1;
        Body audio;  // borrowed, and packed; empty for a silent take
    };
    static ByteList WriteTake(const Take& take);
    static std::optional<Take> TryReadTake(Body body);

    // Takes are WAV files on both sides and travel in the compact form. What can't be read travels as it is.
    static ByteList Pack(Body wav);
    static ByteList Unpack(Body audio);  // empty for what is broken, or no take that may be played

    struct Score {
        int token = -1, round = -1, finalScore = 0;
        int performance = -1;  // -1: not told
        bool operator==(const Score&) const = default;
    };
    static ByteList WriteScore(const Score& score);
    static std::optional<Score> TryReadScore(Body body);

    static constexpr int MostRoundSounds = 64;
    struct RoundSounds {
        std::int32_t seed = 0;
        std::vector<std::string> ids;
        bool operator==(const RoundSounds&) const = default;
    };
    static ByteList WriteRoundSounds(const RoundSounds& sounds);
    static std::optional<RoundSounds> TryReadRoundSounds(Body body, std::string& problem);
};

}  // namespace tovrik
