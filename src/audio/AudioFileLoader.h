// Turns a player's sound file into samples: small WAV files at once, all others on a worker.
#pragma once
#include <array>
#include <string>
#include <string_view>

#include "audio/AudioSamples.h"
#include "engine/base/Files.h"
#include "engine/scene/Callback.h"
#include "engine/scene/Routine.h"

namespace tovrik {

class AudioFileLoader {
public:
    static constexpr std::array<std::string_view, 3> Extensions = {"wav", "mp3", "ogg"};

    static bool IsSupported(const Path& path);
    static std::string ExtensionsLabel();  // "WAV, MP3, OGG"

    // Calls `done` exactly once: with samples and no error, or with none and the reason. Longer sounds end after
    // `mostSeconds`; 0: they are read whole.
    using Done = Callback<void(AudioSamplesRef samples, const std::string& error)>;
    static Routine<> Load(Path path, Done done, int mostSeconds = 0);
};

}  // namespace tovrik
