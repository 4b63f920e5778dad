// What a player's process takes and what the player hears, noted after each game: whatever grows or drifts over an
// evening shows in it.
#pragma once
#include <array>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Files.h"
#include "engine/interface/Textures.h"
#include "engine/scene/Objects.h"

namespace tovrik {

class Notes {
public:
    using Values = std::vector<std::pair<std::string, double>>;

    explicit Notes(Path log) : log(std::move(log)) { milliseconds.reserve(1 << 20); }

    void Frame(double frameSeconds,
               double seconds);  // what the frame has cost, and how long it lasts; renders the sound
    Values Take();               // and begins anew

private:
    enum Sound : unsigned char { Music, Reference, TakeHeard, Voice, SoundCount };
    static Sound Heard();
    struct Level {
        double power = 0, seconds = 0;
        float peak = 0;
    };

    const Path log;
    std::vector<float> milliseconds, stereo;
    std::array<Level, SoundCount> levels{};
    std::map<int, std::size_t> textures;  // bytes on the graphics card, if there were one
};

}  // namespace tovrik
