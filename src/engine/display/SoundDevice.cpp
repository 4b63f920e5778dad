#include "engine/display/SoundDevice.h"

#include <SDL.h>
#include <string>

#include "engine/base/Log.h"
#include "engine/sound/AudioMixer.h"

namespace tovrik {

namespace {
constexpr double SecondsBetweenLooks = 1;

void Fill(void*, Uint8* bytes, int count) {
    AudioMixer::Render(reinterpret_cast<float*>(bytes), std::size_t(count) / (2 * sizeof(float)));
}
}  // namespace

SoundDevice::SoundDevice() {
    hasSystem = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
    Open();
}

SoundDevice::~SoundDevice() {
    Close();
    if (hasSystem) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundDevice::Open() {
    SDL_AudioSpec wanted{};
    wanted.freq = AudioMixer::OutputRate();
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 512;
    wanted.callback = Fill;
    // The default device, not one by name: the system then moves the sound along when headphones come and go.
    if (hasSystem) device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (device) {
        SDL_PauseAudioDevice(device, 0);
        return;
    }
    devicesRefused = hasSystem ? SDL_GetNumAudioDevices(0) : 0;
    Log::Warning("[Audio] Aucune sortie audio (" + std::string(SDL_GetError()) + ") : le jeu continue sans son.");
}

void SoundDevice::Close() {
    if (device) SDL_CloseAudioDevice(device);
    device = 0;
}

void SoundDevice::Update(double realSeconds) {
    if (device && SDL_GetAudioDeviceStatus(device) != SDL_AUDIO_STOPPED) return;
    if (device) {
        Log::Warning("[Audio] La sortie audio a disparu : recherche d'une autre.");
        Close();
        Open();
    }
    AudioMixer::Advance(realSeconds);
    secondsToLook -= realSeconds;
    if (device || !hasSystem || secondsToLook > 0) return;
    secondsToLook = SecondsBetweenLooks;
    if (SDL_GetNumAudioDevices(0) != devicesRefused) Open();
}

}  // namespace tovrik
