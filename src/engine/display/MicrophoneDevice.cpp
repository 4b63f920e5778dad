#include "engine/display/MicrophoneDevice.h"

#include <SDL.h>
#include <algorithm>
#include <cstring>
#include <mutex>
#include <span>

#include "engine/base/Log.h"

namespace tovrik {

namespace {
constexpr int MostSeconds = 600, HighestRate = 384'000;
}

struct MicrophoneDevice::Capture {
    SDL_AudioDeviceID device = 0;
    bool loops = false;
    std::mutex guard;  // of what follows
    std::vector<float> buffer;
    std::size_t position = 0;
    bool isOver = false;  // full, or the device was lost

    ~Capture() { Close(); }
    void Close() {
        if (device) SDL_CloseAudioDevice(device);  // waits for a running callback
        device = 0;
    }

    static void Hear(void* user, Uint8* bytes, int count) {
        auto& capture = *static_cast<Capture*>(user);
        capture.Take({reinterpret_cast<const float*>(bytes), std::size_t(count) / sizeof(float)});
    }
    void Take(std::span<const float> sound) {
        std::lock_guard lock(guard);
        // A lost device goes on delivering silence, which must not count as sound.
        if (SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_STOPPED) isOver = true;
        while (!sound.empty() && !isOver) {
            const std::size_t count = std::min(sound.size(), buffer.size() - position);
            std::copy_n(sound.begin(), count, buffer.begin() + std::ptrdiff_t(position));
            sound = sound.subspan(count);
            position += count;
            if (position < buffer.size()) continue;
            if (loops)
                position = 0;
            else
                isOver = true;
        }
    }
};

MicrophoneDevice::MicrophoneDevice() {
    hasSystem = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
    if (!hasSystem) Log::Warning("[Mic] Aucune entree audio (" + std::string(SDL_GetError()) + ").");
}

MicrophoneDevice::~MicrophoneDevice() {
    captures.clear();
    if (hasSystem) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

std::vector<std::string> MicrophoneDevice::Names() {
    std::vector<std::string> names;
    for (int i = 0, count = hasSystem ? SDL_GetNumAudioDevices(1) : 0; i < count; ++i)
        if (const char* name = SDL_GetAudioDeviceName(i, 1)) names.emplace_back(name);
    return names;
}

std::string MicrophoneDevice::Resolve(const std::string& name) {
    if (!name.empty()) return name;
    const auto names = Names();
    return names.empty() ? "" : names.front();
}

MicrophoneDevice::Capture* MicrophoneDevice::Find(const std::string& name) {
    const auto found = captures.find(Resolve(name));
    return found == captures.end() ? nullptr : found->second.get();
}

IMicrophone::Rates MicrophoneDevice::AcceptedRates(const std::string& name) {
    const std::string wanted = Resolve(name);
    for (int i = 0, count = hasSystem ? SDL_GetNumAudioDevices(1) : 0; i < count; ++i) {
        const char* listed = SDL_GetAudioDeviceName(i, 1);
        SDL_AudioSpec own{};
        if (listed && wanted == listed && SDL_GetAudioDeviceSpec(i, 1, &own) == 0) return {own.freq, own.freq};
    }
    return {};
}

MicrophoneStart MicrophoneDevice::Start(const std::string& name, bool loops, int seconds, int rate) {
    const std::string wanted = Resolve(name);
    const auto names = Names();
    if (std::ranges::find(names, wanted) == names.end()) return MicrophoneStart::UnknownDevice;
    if (rate < 1 || rate > HighestRate) return MicrophoneStart::Refused;
    captures.erase(wanted);

    auto capture = std::make_unique<Capture>();
    capture->loops = loops;
    capture->buffer.resize(std::size_t(std::clamp(seconds, 1, MostSeconds)) * std::size_t(rate));
    SDL_AudioSpec spec{};
    spec.freq = rate;
    spec.format = AUDIO_F32SYS;
    spec.channels = 1;
    spec.samples = 512;
    spec.callback = Capture::Hear;
    spec.userdata = capture.get();
    capture->device = SDL_OpenAudioDevice(wanted.c_str(), 1, &spec, nullptr, 0);
    if (!capture->device) return MicrophoneStart::Refused;
    SDL_PauseAudioDevice(capture->device, 0);
    captures[wanted] = std::move(capture);
    return MicrophoneStart::Started;
}

void MicrophoneDevice::End(const std::string& name) {
    if (Capture* capture = Find(name)) capture->Close();
}

bool MicrophoneDevice::IsCapturing(const std::string& name) {
    Capture* capture = Find(name);
    if (!capture || !capture->device || SDL_GetAudioDeviceStatus(capture->device) == SDL_AUDIO_STOPPED) return false;
    std::lock_guard lock(capture->guard);
    return !capture->isOver;
}

int MicrophoneDevice::Position(const std::string& name) {
    Capture* capture = Find(name);
    if (!capture) return 0;
    std::lock_guard lock(capture->guard);
    return int(capture->position);
}

std::vector<float> MicrophoneDevice::Read(const std::string& name, int from, int count) {
    Capture* capture = Find(name);
    if (!capture || from < 0 || count <= 0) return {};
    std::lock_guard lock(capture->guard);
    const std::size_t first = std::min(std::size_t(from), capture->buffer.size());
    const std::size_t end = std::min(first + std::size_t(count), capture->buffer.size());
    return {capture->buffer.begin() + std::ptrdiff_t(first), capture->buffer.begin() + std::ptrdiff_t(end)};
}

}  // namespace tovrik
