// Four groups between the sources and the device. Named values are in decibels and may be set before any sound plays.
// Callable from any thread: the device renders on its own.
#pragma once
#include <cstddef>
#include <functional>
#include <optional>
#include <string_view>

namespace tovrik {

enum class AudioGroup : unsigned char { None, Music, Sfx, Voice, Chat };  // None: straight to the output

class AudioMixer {
public:
    static constexpr float SilentDecibels = -80, LoudestDecibels = 14;

    // MusicVolume, SfxVolume, VoiceVolume, ChatGain and VoiceGain in decibels, held between the two above (the lower
    // one is silence); FullChatGain, which is ChatGain when nobody has turned it down; VoiceSaturation from 0
    // (untouched) to 1. False, logged once, for other names.
    static bool SetValue(std::string_view name, float value);
    static std::optional<float> GetValue(std::string_view name);
    static void Reset();  // all values at 0, and silence

    // Interleaved stereo at OutputRate, for the device or a test. Bit-exact for any split into calls, and never beyond
    // -1 to 1. What the game changes is heard from the next but one quantum of 128 frames on.
    static void Render(float* stereo, std::size_t frames);
    static constexpr int OutputRate() { return 48'000; }  // a device with another rate converts

    // Moves every sound on unheard: what keeps the game's time when there is no device.
    static void Advance(double seconds);

    // Hears all that goes to the device, on its thread: what echo cancellation takes out of the microphone. None ends
    // it.
    using Monitor = std::function<void(const float* stereo, std::size_t frames)>;
    static void SetMonitor(Monitor monitor);
};

}  // namespace tovrik
