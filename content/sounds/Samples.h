#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tovrik {

// Mono sound at 44.1 kHz: reading, resampling, loudness, fades, writing.
using Samples = std::vector<float>;
inline constexpr int SampleRate = 44100;

// The loudness that short sounds are brought to, and the highest peak left (-1 dB).
inline constexpr double EffectLoudness = -16;  // LUFS
inline constexpr float PeakCeiling = 0.89f;

// Mixed to mono and resampled; an unreadable file is an error.
Samples LoadSound(const std::string& path);
// Reads the sound in steps of `step` samples: 2 is an octave up.
Samples Resample(const Samples& sound, double step);
// Seconds; an end of 0 is the sound's own end.
Samples Cut(const Samples& sound, double start, double end);
Samples LowPass(const Samples& sound, double hertz);
void Fade(Samples& sound, double inSeconds, double outSeconds);
void Amplify(Samples& sound, double decibels);
// Looks ahead, so that nothing is clipped.
void LimitPeaks(Samples& sound, float ceiling);

enum class LoudnessOf : uint8_t { LoudestMoment, Whole };
double MeasureLoudness(const std::vector<Samples>& channels, LoudnessOf part);  // LUFS
// Takes away offset and rumble. A phone's small loudspeaker plays little of what lies below 600 Hz, such as a bee's
// hum: its overtones are lifted until it is heard beside other sounds.
void FitForPhones(Samples& sound);
// Brings a short sound to a loudness as far as its peaks allow.
void LevelEffect(Samples& sound, double loudness);

// One sample list a channel. ".wav" is written with 16 bits, ".ogg" as Vorbis; equal sound gives equal bytes.
void SaveSound(const std::string& path, const std::vector<Samples>& channels);

}  // namespace tovrik
