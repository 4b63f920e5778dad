#include "core/audio/AudioManager.h"

#include <algorithm>
#include <cmath>

#include "core/session/SaveReset.h"
#include "engine/base/Settings.h"

namespace tovrik {

namespace {
constexpr const char* MusicKey = "tovrik.volume.music";
constexpr const char* SfxKey = "tovrik.volume.sfx";
constexpr const char* VoiceChatKey = "tovrik.voiceChatVolume";
constexpr float LoudestMusicOnSpeaker = 0.05f;
constexpr float ChatGainOnSpeaker = 3, ChatGainElsewhere = 5;
constexpr double SecondsBetweenPolls = 2;

float Clamp01(float value) { return std::clamp(value, 0.0f, 1.0f); }
}  // namespace

void AudioManager::OnSingletonAwake() {
    node->name = "[AudioManager]";
    ApplyChatGain();

    music = node->Add<AudioSource>();
    music->SetLoop(true);
    Route(music, AudioGroup::Music);
    ApplyMusicVolume();
    effects = node->Add<AudioSource>();
    Route(effects, AudioGroup::Sfx);

    OnUntilDestroyed(HeadphoneRoute::Changed, [this] {
        ApplyMusicVolume();
        ApplyChatGain();
    });
    OnUntilDestroyed(SaveReset::Happened, [this] {  // the volumes are the usual ones again
        ApplyMusicVolume();
        ApplyChatGain();
        VoiceChatVolumeChanged.Raise(VoiceChatVolume());
    });
    HeadphoneRoute::Poll();
}

void AudioManager::Frame() {
    if (world->realTime < nextHeadphonePoll) return;
    nextHeadphonePoll = world->realTime + SecondsBetweenPolls;
    HeadphoneRoute::Poll();
}

void AudioManager::Route(AudioSource* source, AudioGroup group) {
    if (source) source->SetGroup(group);
}

float AudioManager::MusicVolume() const { return Settings::GetFloat(MusicKey, 0.1f); }

void AudioManager::SetMusicVolume(float volume) {
    Settings::SetFloat(MusicKey, Clamp01(volume));
    ApplyMusicVolume();
}

float AudioManager::EffectiveMusicVolume() const {
    return HeadphoneRoute::OnSpeaker() ? std::min(MusicVolume(), LoudestMusicOnSpeaker) : MusicVolume();
}

void AudioManager::SetMusicDuck(float factor) {
    musicDuck = Clamp01(factor);
    ApplyMusicVolume();
}

void AudioManager::ApplyMusicVolume() { music->SetVolume(EffectiveMusicVolume() * musicDuck); }

void AudioManager::PlayMusic(AudioClipRef clip) {
    if (!clip || (music->IsPlaying() && music->Clip() == clip)) return;
    music->SetClip(std::move(clip));
    music->Play();
    ApplyMusicVolume();
}

void AudioManager::PlayMenuMusic() {
    if (!menuMusic) menuMusic = LoadMusic("Audio/MenuMusic");
    PlayMusic(menuMusic);
}

void AudioManager::StopMusic() { music->Stop(); }

float AudioManager::VoiceChatVolume() const { return Settings::GetFloat(VoiceChatKey, 1); }

void AudioManager::SetVoiceChatVolume(float volume) {
    volume = Clamp01(volume);
    Settings::SetFloat(VoiceChatKey, volume);
    ApplyChatGain();
    VoiceChatVolumeChanged.Raise(volume);
}

void AudioManager::ApplyChatGain() {
    const float full = HeadphoneRoute::OnSpeaker() ? ChatGainOnSpeaker : ChatGainElsewhere;
    const float gain = VoiceChatVolume() * full;
    AudioMixer::SetValue("FullChatGain", 20 * std::log10(full));
    AudioMixer::SetValue("ChatGain", gain <= 0.0001f ? AudioMixer::SilentDecibels : 20 * std::log10(gain));
}

float AudioManager::SfxVolume() const { return Clamp01(Settings::GetFloat(SfxKey, 0.8f)); }

void AudioManager::SetSfxVolume(float volume) { Settings::SetFloat(SfxKey, Clamp01(volume)); }

void AudioManager::PlaySfx(AudioClipRef clip, float volumeScale) {
    if (clip) effects->PlayOneShot(std::move(clip), Clamp01(volumeScale) * SfxVolume());
}

}  // namespace tovrik
