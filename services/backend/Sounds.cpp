#include "services/backend/Sounds.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>
#include <sndfile.h>
#include <stdexcept>
#include <vector>

#include "services/backend/PackArchive.h"
#include "services/backend/Pictures.h"

namespace tovrik::standin {

namespace {

constexpr int SampleRate = 22050;
constexpr std::size_t HeaderBytes = 44;
constexpr const char* PackPicture = "pack.png";

int SamplesOf(const Record& part) { return static_cast<int>(part.at("seconds").get<double>() * SampleRate); }

std::size_t SoundSize(const Record& recipe) {
    std::size_t size = HeaderBytes;
    for (const Record& part : recipe.at("parts")) size += static_cast<std::size_t>(SamplesOf(part)) * 2;
    return size;
}

void Append(std::string& bytes, std::uint32_t value, int count) {
    for (int i = 0; i < count; ++i) bytes += static_cast<char>((value >> (8 * i)) & 255);
}

std::string WavHeader(std::uint32_t dataBytes) {
    std::string header = "RIFF";
    Append(header, dataBytes + HeaderBytes - 8, 4);
    header += "WAVEfmt ";
    Append(header, 16, 4);
    Append(header, 1, 2);  // PCM
    Append(header, 1, 2);  // mono
    Append(header, SampleRate, 4);
    Append(header, SampleRate * 2, 4);
    Append(header, 2, 2);
    Append(header, 16, 2);
    header += "data";
    Append(header, dataBytes, 4);
    return header;
}

// A tone that glides from one pitch to another, with overtones, breath, a wobble of the pitch and a growl of the
// volume. A part without a pitch is a pause.
void AppendPart(std::string& bytes, const Record& part, std::uint32_t& noiseState) {
    constexpr double Turn = 2 * std::numbers::pi;
    const int samples = SamplesOf(part);
    const double from = part.value("from", 0.0);
    const double to = part.value("to", from);
    const int overtones = part.value("overtones", 4);
    const double breath = part.value("breath", 0.05);
    const double wobble = part.value("wobble", 0.0);  // times a second, as the growl
    const double growl = part.value("growl", 0.0);
    const double edge = std::min(0.06 * SampleRate, samples * 0.3);

    double phase = 0;
    for (int i = 0; i < samples; ++i) {
        double level = 0;
        if (from > 0) {
            const double time = static_cast<double>(i) / SampleRate;
            const double pitch = from * std::pow(to / from, static_cast<double>(i) / samples);
            phase += Turn * pitch * (1 + 0.04 * std::sin(Turn * wobble * time)) / SampleRate;
            double tone = 0;
            for (int k = 1; k <= overtones; ++k) tone += std::sin(k * phase) / k;
            noiseState = noiseState * 1664525 + 1013904223;
            const double noise = static_cast<double>(noiseState >> 16) / 32768 - 1;
            const double volume = growl > 0 ? 0.6 + 0.4 * std::sin(Turn * growl * time) : 1;
            const double fade = std::min({1.0, i / edge, (samples - i) / edge});
            level = 0.45 * volume * fade * ((1 - breath) * tone + breath * noise);
        }
        const auto sample = static_cast<std::int16_t>(std::lround(std::clamp(level, -1.0, 1.0) * 32767));
        Append(bytes, static_cast<std::uint16_t>(sample), 2);
    }
}

// Ids are made as the game's creator makes them: no two packs have the same sound, though both have a cow.
std::string Manifest(const Record& pack, const Record& sounds) {
    const auto packId = pack.at("theme").get<std::string>();
    nlohmann::ordered_json manifest = {{"format", 1},
                                       {"id", packId},
                                       {"name", pack.at("name")},
                                       {"author", pack.at("author")},
                                       {"description", pack.value("description", "")},
                                       {"workshopId", pack.at("id")},
                                       {"workshopUploaded", true},
                                       {"defaultImage", PackPicture},
                                       {"sounds", nlohmann::ordered_json::array()}};
    for (const Record& sound : pack.at("sounds")) {
        const auto id = sound.get<std::string>();
        manifest["sounds"].push_back({{"id", packId + "_" + id},
                                      {"file", id + ".wav"},
                                      {"name", sounds.at(id).at("name")},
                                      {"image", id + ".png"},
                                      {"difficulty", sounds.at(id).value("difficulty", 0.5)}});
    }
    return manifest.dump(4);
}

}  // namespace

std::string MakeSound(const Record& recipe) {
    std::string bytes = WavHeader(static_cast<std::uint32_t>(SoundSize(recipe) - HeaderBytes));
    std::uint32_t noiseState = 1;
    for (const Record& part : recipe.at("parts")) AppendPart(bytes, part, noiseState);
    return bytes;
}

// A file that libsndfile writes into memory.
struct WrittenFile {
    std::string bytes;
    sf_count_t at = 0;

    static WrittenFile& Of(void* user) { return *static_cast<WrittenFile*>(user); }
    static sf_count_t Size(void* user) { return static_cast<sf_count_t>(Of(user).bytes.size()); }
    static sf_count_t Place(void* user) { return Of(user).at; }
    static sf_count_t Seek(sf_count_t offset, int whence, void* user) {
        const sf_count_t from = whence == SEEK_CUR ? Of(user).at : whence == SEEK_END ? Size(user) : 0;
        return Of(user).at = from + offset;
    }
    static sf_count_t Read(void*, sf_count_t, void*) { return 0; }
    static sf_count_t Write(const void* data, sf_count_t count, void* user) {
        WrittenFile& file = Of(user);
        const auto start = static_cast<std::size_t>(file.at), length = static_cast<std::size_t>(count);
        if (file.bytes.size() < start + length) file.bytes.resize(start + length);
        std::memcpy(file.bytes.data() + start, data, length);
        file.at += count;
        return count;
    }
};

std::string MakeClip(const Record& recipe, ClipFormat format) {
    const std::string wav = MakeSound(recipe);
    std::vector<std::int16_t> samples((wav.size() - HeaderBytes) / 2);
    std::memcpy(samples.data(), wav.data() + HeaderBytes, samples.size() * 2);
    SF_VIRTUAL_IO access{WrittenFile::Size, WrittenFile::Seek, WrittenFile::Read, WrittenFile::Write,
                         WrittenFile::Place};
    SF_INFO info{.frames = 0,
                 .samplerate = SampleRate,
                 .channels = 1,
                 .format = format == ClipFormat::Mp3 ? SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III
                                                     : SF_FORMAT_OGG | SF_FORMAT_VORBIS,
                 .sections = 0,
                 .seekable = 0};
    WrittenFile written;
    SNDFILE* file = sf_open_virtual(&access, SFM_WRITE, &info, &written);
    if (!file) throw std::runtime_error(sf_strerror(nullptr));
    sf_write_short(file, samples.data(), static_cast<sf_count_t>(samples.size()));
    sf_close(file);
    return std::move(written.bytes);
}

std::optional<std::string> PackFile(const Record& pack, const Record& sounds, std::string_view file) {
    if (file == "theme.json") return Manifest(pack, sounds);
    for (const Record& sound : pack.at("sounds")) {
        const auto id = sound.get<std::string>();
        if (file == id + ".wav") return MakeSound(sounds.at(id));
        if (file == id + ".png") return DrawSound(sounds.at(id), id);
        if (file == PackPicture) return DrawSound(sounds.at(id), pack.at("id").get<std::string>());
    }
    return std::nullopt;
}

std::string PackArchive(const Record& pack, const Record& sounds) {
    std::vector<std::string> names{"theme.json", PackPicture};
    for (const Record& sound : pack.at("sounds"))
        for (const char* ending : {".wav", ".png"}) names.push_back(sound.get<std::string>() + ending);
    std::vector<ArchivedFile> files;
    files.reserve(names.size());
    for (const std::string& name : names) files.push_back({name, PackFile(pack, sounds, name).value_or("")});
    return WriteArchive(files);
}

std::size_t PackSize(const Record& pack, const Record& sounds) {
    std::size_t size = Manifest(pack, sounds).size();
    for (const Record& sound : pack.at("sounds")) size += SoundSize(sounds.at(sound.get<std::string>()));
    return size;
}

}  // namespace tovrik::standin
