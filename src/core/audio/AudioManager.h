// The looping music, the one-shot effects, the player's three volumes, and the way of every sound to its mixer group.
#pragma once
#include "core/audio/HeadphoneRoute.h"
#include "engine/scene/PersistentSingleton.h"
#include "engine/sound/AudioSource.h"

namespace tovrik {

class AudioManager final : public PersistentSingleton<AudioManager> {
public:
    // Volumes from 0 to 1. They reach the disk at the latest when the game ends.
    float MusicVolume() const;
    void SetMusicVolume(float volume);
    float EffectiveMusicVolume() const;  // held low while the phone's speaker plays, beside the players' voices
    float MusicDuck() const { return musicDuck; }
    void SetMusicDuck(float factor);  // times the volume, while something else is to be heard
    float VoiceChatVolume() const;
    void SetVoiceChatVolume(float volume);
    Event<float> VoiceChatVolumeChanged;
    float SfxVolume() const;  // for those who play effects on sources of their own
    void SetSfxVolume(float volume);

    void PlayMusic(AudioClipRef clip);  // goes on when it plays already
    void PlayMenuMusic();
    void StopMusic();
    void PlaySfx(AudioClipRef clip, float volumeScale = 1);

    AudioClipRef MenuMusic() const { return menuMusic; }
    void SetMenuMusic(AudioClipRef clip) { menuMusic = std::move(clip); }

    // Does nothing for no source.
    static void Route(AudioSource* source, AudioGroup group);
    static void RouteToChat(AudioSource* source) { Route(source, AudioGroup::Chat); }
    static void RouteToVoice(AudioSource* source) { Route(source, AudioGroup::Voice); }
    static void RouteToSfx(AudioSource* source) { Route(source, AudioGroup::Sfx); }

private:
    void OnSingletonAwake() override;
    void Frame() override;
    void ApplyMusicVolume();
    void ApplyChatGain();

    AudioSource* music = nullptr;  // both on this node
    AudioSource* effects = nullptr;
    AudioClipRef menuMusic;
    float musicDuck = 1;
    double nextHeadphonePoll = 0;
};

}  // namespace tovrik
