#include "audio/AudioFileLoader.h"

#include <algorithm>

#include "audio/AudioSampleUtils.h"
#include "audio/WavCodec.h"
#include "engine/base/Text.h"
#include "engine/base/Workers.h"
#include "engine/scene/Wait.h"

namespace tovrik {

namespace {

struct Loaded {
    AudioSamplesRef samples;
    std::string error;
};

std::string ExtensionOf(const Path& path) { return ToLower(path.extension().string()); }

Loaded LoadWav(const Path& path, int mostSeconds) {
    try {
        const auto file = Files::Read(path);
        AudioSamplesRef samples =
            file ? AudioSampleUtils::AcceptOutside(WavCodec::Decode(*file, mostSeconds)) : nullptr;
        if (!samples || samples->IsEmpty()) return {nullptr, "WAV illisible"};
        return {std::move(samples), ""};
    } catch (const std::exception& error) {  // not enough memory, most likely
        return {nullptr, error.what()};
    }
}

Loaded LoadCompressed(const Path& path, int mostSeconds) {
    const auto file = Files::Read(path);
    if (!file) return {nullptr, "fichier illisible"};
    std::string error;
    const AudioClipRef clip =
        DecodeAudio(*file, path.stem().string(), &error, {.isMono = true, .mostSeconds = double(mostSeconds)});
    if (!clip) return {nullptr, error};
    return {AudioSamples::FromClip(clip), ""};
}

}  // namespace

bool AudioFileLoader::IsSupported(const Path& path) {
    const std::string extension = ExtensionOf(path);
    return !extension.empty() && std::ranges::find(Extensions, extension.substr(1)) != Extensions.end();
}

std::string AudioFileLoader::ExtensionsLabel() { return ToUpper(Join({Extensions.begin(), Extensions.end()}, ", ")); }

Routine<> AudioFileLoader::Load(Path path, Done done, int mostSeconds) {
    constexpr std::uintmax_t smallBytes = 1 << 20;  // decoded within a few milliseconds
    std::error_code ignored;
    const std::string extension = ExtensionOf(path);
    Loaded loaded;
    if (!std::filesystem::is_regular_file(path, ignored)) {
        loaded.error = "fichier introuvable";
    } else if (extension == ".wav" && std::filesystem::file_size(path, ignored) <= smallBytes) {
        loaded = LoadWav(path, mostSeconds);
    } else if (!IsSupported(path)) {
        loaded.error = "format non gere (" + extension + ")";
    } else {
        const bool isWav = extension == ".wav";
        auto work = WorkerTask<Loaded>::Run([path, mostSeconds, isWav] {
            return isWav ? LoadWav(path, mostSeconds) : LoadCompressed(path, mostSeconds);
        });
        while (!work.IsDone()) co_await NextFrame();
        loaded = work.HasFailed() ? Loaded{nullptr, work.Failure()} : work.Take();
    }
    done(loaded.samples, loaded.error);
}

}  // namespace tovrik
