#include <algorithm>
#include <cmath>
#include <cstring>
#include <numeric>
#include <sndfile.h>

#include "engine/base/Workers.h"
#include "engine/sound/AudioClip.h"

namespace tovrik {

namespace {

constexpr int LowestRate = 1'000, HighestRate = 384'000, MostChannels = 32;
constexpr std::size_t MostSamples = 100'000'000;
constexpr sf_count_t PieceFrames = 4096;

// What libsndfile reads from: bytes in memory and a place in them.
struct MemoryFile {
    std::span<const std::uint8_t> bytes;
    sf_count_t at = 0;

    static MemoryFile& Of(void* user) { return *static_cast<MemoryFile*>(user); }
    static sf_count_t Length(void* user) { return sf_count_t(Of(user).bytes.size()); }
    static sf_count_t Tell(void* user) { return Of(user).at; }
    static sf_count_t Seek(sf_count_t offset, int whence, void* user) {
        MemoryFile& file = Of(user);
        const sf_count_t from = whence == SEEK_CUR ? file.at : whence == SEEK_END ? Length(user) : 0;
        return file.at = std::clamp<sf_count_t>(from + offset, 0, Length(user));
    }
    static sf_count_t Read(void* target, sf_count_t count, void* user) {
        MemoryFile& file = Of(user);
        count = std::clamp<sf_count_t>(count, 0, Length(user) - file.at);
        std::memcpy(target, file.bytes.data() + file.at, std::size_t(count));
        file.at += count;
        return count;
    }
};

AudioClipRef Fail(std::string* error, std::string why) {
    if (error) *error = std::move(why);
    return nullptr;
}

// One file, read piece by piece.
class SoundReader {
public:
    static std::unique_ptr<SoundReader> Open(std::span<const std::uint8_t> file, int mostChannels, std::string* error) {
        if (file.empty()) return Fail(error, "fichier vide"), nullptr;
        auto reader = std::make_unique<SoundReader>(file);
        const SF_INFO& info = reader->info;
        if (!reader->sound) return Fail(error, sf_strerror(nullptr)), nullptr;
        if (info.samplerate < LowestRate || info.samplerate > HighestRate)
            return Fail(error, "frequence hors limites (" + std::to_string(info.samplerate) + " Hz)"), nullptr;
        if (info.channels < 1 || info.channels > mostChannels)
            return Fail(error, "nombre de canaux hors limites (" + std::to_string(info.channels) + ")"), nullptr;
        reader->piece.resize(std::size_t(PieceFrames * info.channels));
        return reader;
    }
    explicit SoundReader(std::span<const std::uint8_t> file)
        : source{file}, sound(sf_open_virtual(&access, SFM_READ, &info, &source), &sf_close) {}

    // The next samples; none at the end. The declared length may be anything, so read until nothing comes.
    std::span<const float> Next() {
        const sf_count_t frames = std::max<sf_count_t>(0, sf_readf_float(sound.get(), piece.data(), PieceFrames));
        const std::span<float> samples = std::span(piece).first(std::size_t(frames * info.channels));
        for (float& sample : samples) sample = AcceptSample(sample);
        return samples;
    }

    SF_INFO info{};

private:
    MemoryFile source;
    SF_VIRTUAL_IO access{MemoryFile::Length, MemoryFile::Seek, MemoryFile::Read, nullptr, MemoryFile::Tell};
    std::unique_ptr<SNDFILE, decltype(&sf_close)> sound;
    std::vector<float> piece;
};

}  // namespace

AudioClipRef DecodeAudio(std::span<const std::uint8_t> file, std::string name, std::string* error,
                         const DecodeOptions& options) {
    const std::unique_ptr<SoundReader> reader = SoundReader::Open(file, MostChannels, error);
    if (!reader) return nullptr;
    const auto channels = std::size_t(reader->info.channels), kept = options.isMono ? 1 : channels;
    const double wanted = options.mostSeconds * reader->info.samplerate;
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
    if (wanted > 0 && samples.size() > most) samples.resize(most);
    samples.shrink_to_fit();
    return std::make_shared<AudioClip>(std::move(name), std::move(samples), int(kept), reader->info.samplerate);
}

AudioClipRef DecodeMusic(std::vector<std::uint8_t> file, std::string name, std::string* error) {
    const auto bytes = std::make_shared<const std::vector<std::uint8_t>>(std::move(file));
    std::shared_ptr<SoundReader> reader = SoundReader::Open(*bytes, 2, error);
    if (!reader) return nullptr;
    const int channels = reader->info.channels, rate = reader->info.samplerate;
    const std::size_t frames = std::size_t(std::max<sf_count_t>(reader->info.frames, 0));
    if (frames == 0) return Fail(error, "decodage vide");
    if (frames > MostSamples / std::size_t(channels)) return Fail(error, "son trop long");

    const auto arriving = std::make_shared<ArrivingSamples>();
    arriving->samples = std::make_unique_for_overwrite<std::int16_t[]>(frames * std::size_t(channels));
    arriving->frames = frames;
    Workers::Post([bytes, reader = std::move(reader), arriving, frames, channels] {
        std::size_t done = 0;
        while (done < frames && arriving.use_count() > 1) {  // or nobody wants it any more
            const std::span<const float> piece = reader->Next();
            if (piece.empty()) break;
            const std::size_t count = std::min(piece.size() / std::size_t(channels), frames - done);
            std::int16_t* to = arriving->samples.get() + done * std::size_t(channels);
            for (std::size_t i = 0; i < count * std::size_t(channels); ++i)
                to[i] = std::int16_t(std::lround(std::clamp(piece[i], -1.0f, 1.0f) * 32767));
            arriving->framesReady.store(done += count, std::memory_order_release);
        }
        arriving->frames = done;
    });
    return std::make_shared<AudioClip>(std::move(name), arriving, channels, rate);
}

}  // namespace tovrik
