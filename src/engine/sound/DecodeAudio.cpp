#include <algorithm>
#include <cstring>
#include <sndfile.h>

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

}  // namespace

AudioClipRef DecodeAudio(std::span<const std::uint8_t> file, std::string name, std::string* error) {
    if (file.empty()) return Fail(error, "fichier vide");
    MemoryFile source{file};
    SF_VIRTUAL_IO access{MemoryFile::Length, MemoryFile::Seek, MemoryFile::Read, nullptr, MemoryFile::Tell};
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, decltype(&sf_close)> sound(sf_open_virtual(&access, SFM_READ, &info, &source),
                                                              &sf_close);
    if (!sound) return Fail(error, sf_strerror(nullptr));
    if (info.samplerate < LowestRate || info.samplerate > HighestRate)
        return Fail(error, "frequence hors limites (" + std::to_string(info.samplerate) + " Hz)");
    if (info.channels < 1 || info.channels > MostChannels)
        return Fail(error, "nombre de canaux hors limites (" + std::to_string(info.channels) + ")");

    // The declared length may be anything, so it is read until nothing comes.
    std::vector<float> samples, piece(std::size_t(PieceFrames * info.channels));
    while (const sf_count_t frames = std::max<sf_count_t>(0, sf_readf_float(sound.get(), piece.data(), PieceFrames))) {
        const auto count = std::size_t(frames * info.channels);
        if (samples.size() + count > MostSamples) return Fail(error, "son trop long");
        for (std::size_t i = 0; i < count; ++i) samples.push_back(AcceptSample(piece[i]));
    }
    if (samples.empty()) return Fail(error, "decodage vide");
    samples.shrink_to_fit();
    return std::make_shared<AudioClip>(std::move(name), std::move(samples), info.channels, info.samplerate);
}

}  // namespace tovrik
