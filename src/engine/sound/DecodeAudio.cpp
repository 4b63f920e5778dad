/*
 * Makes clips out of sound files held in memory, read piece by piece through a SoundReader.
 * DecodeAudio unpacks them into floats, on request mixed down to mono or cut to a length.
 * OpenMusic keeps the compressed bytes and their length instead, and leaves short files to
 * DecodeAudio.
 */
#include <algorithm>
#include <numeric>

#include "engine/sound/AudioClip.h"
#include "engine/sound/SoundReader.h"

namespace tovrik {

namespace {

constexpr int MostChannels = 32;
constexpr std::size_t MostSamples = 100'000'000;

AudioClipRef Fail(std::string* error, std::string why) {
    if (error) *error = std::move(why);
    return nullptr;
}

}  // namespace

AudioClipRef DecodeAudio(std::span<const std::uint8_t> file, std::string name, std::string* error,
                         const DecodeOptions& options) {
    const std::unique_ptr<SoundReader> reader = SoundReader::Open(file, MostChannels, error);
    if (!reader) return nullptr;
    const auto channels = std::size_t(reader->info.channels), kept = options.isMono ? 1 : channels;
    const double wanted = options.mostSeconds * reader->info.samplerate;
    // Samples, not frames: two seconds of stereo at 48,000 give 192,000. Without a wanted length
    // the general limit holds, and the cap before the cast keeps a huge wish in range.
    const std::size_t most = wanted > 0 ? std::size_t(std::min(wanted, double(MostSamples))) * kept : MostSamples;
    std::vector<float> samples;
    for (auto piece = reader->Next(); !piece.empty() && samples.size() < most; piece = reader->Next()) {
        if (samples.size() + piece.size() / channels * kept > MostSamples) return Fail(error, "son trop long");
        if (kept == channels) {
            samples.insert(samples.end(), piece.begin(), piece.end());
        } else {
            for (std::size_t i = 0; i + channels <= piece.size(); i += channels)
                samples.push_back(std::accumulate(&piece[i], &piece[i] + channels, 0.0f) / float(channels));
        }
    }
    if (samples.empty()) return Fail(error, "decodage vide");
    // Pieces are added whole, so the last may overshoot; most is a multiple of kept, and the cut
    // falls between frames.
    if (wanted > 0 && samples.size() > most) samples.resize(most);
    samples.shrink_to_fit();
    return std::make_shared<AudioClip>(std::move(name), std::move(samples), int(kept), reader->info.samplerate);
}

AudioClipRef OpenMusic(std::vector<std::uint8_t> file, std::string name, std::string* error) {
    const std::unique_ptr<SoundReader> reader = SoundReader::Open(file, 2, error);
    if (!reader) return nullptr;
    const int channels = reader->info.channels, rate = reader->info.samplerate;
    const std::size_t frames = std::size_t(std::max<sf_count_t>(reader->info.frames, 0));
    // The bytes have not been moved yet, so they can still be decoded. A length reported as 0
    // comes this way too.
    if (frames < std::size_t(rate)) return DecodeAudio(file, std::move(name), error);  // a jingle
    return std::make_shared<AudioClip>(std::move(name), std::make_shared<CompressedMusic>(std::move(file), frames),
                                       channels, rate);
}

}  // namespace tovrik
