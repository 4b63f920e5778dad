// Four groups between the sources and the device. Named values are in decibels and may be set before any sound plays.
#pragma once
#include <optional>
#include <string_view>

namespace tovrik {

enum class AudioGroup : unsigned char { None, Music, Sfx, Voice, Chat };  // None: straight to the output

class AudioMixer {
public:
    // Names: MusicVolume, SfxVolume, VoiceVolume, ChatGain, VoiceGain, VoiceSaturation. False, logged once, for others.
    static bool SetValue(std::string_view name, float value);
    static std::optional<float> GetValue(std::string_view name);
    static void Reset();

    // Interleaved stereo at OutputRate, for the device or a test. Bit-exact for any split into calls.
    static void Render(float* stereo, std::size_t frames);
    static int OutputRate();
    static void SetOutputRate(int rate);
};

}  // namespace tovrik
