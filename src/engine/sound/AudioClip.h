// A sound as float samples at its own rate, readable back. Shared and never changed once made.
#pragma once
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tovrik {

class AudioClip {
public:
    AudioClip(std::string name, std::vector<float> samples, int channels, int rate)
        : name(std::move(name)), samples(std::move(samples)), channels(channels), rate(rate) {}

    const std::string name;
    const std::vector<float> samples;  // channels interleaved
    const int channels;
    const int rate;

    std::size_t Frames() const { return channels > 0 ? samples.size() / std::size_t(channels) : 0; }
    double Seconds() const { return rate > 0 ? double(Frames()) / rate : 0; }
};
using AudioClipRef = std::shared_ptr<const AudioClip>;

// A float sample as a file from outside holds it. What is no finite number, or so large that sums would leave the range
// of float, is 0: it would spread through levels, scores and conversions.
inline float AcceptSample(float value) { return std::abs(value) < 1e9f ? value : 0; }

// WAV, MP3, Ogg Vorbis, Opus and FLAC, whole. None, with the reason, for what cannot be read: rates outside 1000 to
// 384000 Hz and sounds beyond 100 million samples count as unreadable. Any thread may call it.
AudioClipRef DecodeAudio(std::span<const std::uint8_t> file, std::string name, std::string* error = nullptr);

// "Audio/MenuMusic"; decoded once, kept while used. None, logged once, for what is missing or cannot be read.
AudioClipRef LoadAudioClip(std::string_view resourcePath);

}  // namespace tovrik
