// A sound as float samples at its own rate, readable back. Shared and never changed once made. Music is too long for
// that: it stays as its file has it, and MusicAhead decodes what is about to be heard.
#pragma once
#include <atomic>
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

struct CompressedMusic {
    CompressedMusic(std::vector<std::uint8_t> file, std::size_t frames) : file(std::move(file)), frames(frames) {}
    const std::vector<std::uint8_t> file;
    mutable std::atomic<std::size_t> frames;  // as promised, until the file has once ended
};

class AudioClip {
public:
    AudioClip(std::string name, std::vector<float> samples, int channels, int rate)
        : name(std::move(name)), samples(std::move(samples)), channels(channels), rate(rate) {}
    AudioClip(std::string name, std::shared_ptr<const CompressedMusic> music, int channels, int rate)
        : name(std::move(name)), channels(channels), rate(rate), music(std::move(music)) {}

    const std::string name;
    const std::vector<float> samples;  // channels interleaved; none of music
    const int channels;
    const int rate;
    const std::shared_ptr<const CompressedMusic> music;

    std::size_t Frames() const {
        if (music) return music->frames.load(std::memory_order_relaxed);
        return channels > 0 ? samples.size() / std::size_t(channels) : 0;
    }
    double Seconds() const { return rate > 0 ? double(Frames()) / rate : 0; }
};
using AudioClipRef = std::shared_ptr<const AudioClip>;

// A float sample as a file from outside holds it. What is no finite number, or so large that sums would leave the range
// of float, is 0: it would spread through levels, scores and conversions.
inline float AcceptSample(float value) { return std::abs(value) < 1e9f ? value : 0; }

// WAV, MP3, Ogg Vorbis, Opus and FLAC, whole. None, with the reason, for what cannot be read: rates outside 1000 to
// 384000 Hz and sounds beyond 100 million samples count as unreadable. Any thread may call it.
struct DecodeOptions {
    bool isMono = false;     // mixed piece by piece: a long song needs a fraction of the memory
    double mostSeconds = 0;  // the rest isn't read; 0: all is
};
AudioClipRef DecodeAudio(std::span<const std::uint8_t> file, std::string name, std::string* error = nullptr,
                         const DecodeOptions& options = {});

// The same for music, mono or stereo, of which only the beginning is looked at.
AudioClipRef OpenMusic(std::vector<std::uint8_t> file, std::string name, std::string* error = nullptr);

// "Audio/Cheer"; decoded once, kept while used. None, logged once, for what is missing or cannot be read.
AudioClipRef LoadAudioClip(std::string_view resourcePath);
AudioClipRef LoadMusic(std::string_view resourcePath);

}  // namespace tovrik
