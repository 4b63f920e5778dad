#include <gtest/gtest.h>

#include "core/audio/AudioManager.h"
#include "core/audio/MicrophoneSensitivity.h"
#include "core/audio/PushToTalkPreference.h"
#include "core/audio/VoiceMix.h"
#include "core/session/SaveReset.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "tests/FakeDevice.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

struct Volumes : CleanProcess {
    std::shared_ptr<FakeDevice> device = std::make_shared<FakeDevice>();
    World world;
    LogCapture log;

    Volumes() { SetDevice(device); }

    static AudioClipRef Clip() {
        return std::make_shared<AudioClip>("clip", std::vector<float>(48'000, 0.01f), 1, 48'000);
    }
    static float Heard() {  // a sound of 0.01 comes out at 0.01 times this
        std::vector<float> out(4096);
        AudioMixer::Render(out.data(), out.size() / 2);
        return out.back() * 100;
    }
    static float ChatGain() { return *AudioMixer::GetValue("ChatGain"); }
};

TEST_F(Volumes, MusicFollowsItsVolumeTheDuckAndTheSpeaker) {
    auto audio = AudioManager::Instance();
    EXPECT_EQ(audio->node->name, "[AudioManager]");
    audio->PlayMusic(Clip());
    EXPECT_NEAR(Heard(), 0.1f, 1e-5);
    audio->SetMusicVolume(0.3f);
    audio->SetMusicDuck(0.5f);
    EXPECT_NEAR(Heard(), 0.15f, 1e-5);

    device->outputs = {{"speaker", 2}};
    world.Update(2);
    EXPECT_NEAR(Heard(), 0.025f, 1e-5);
    device->outputs = {{"speaker", 2}, {"headset", 3}};
    world.Update(1);  // not looked at yet
    EXPECT_NEAR(Heard(), 0.025f, 1e-5);
    world.Update(1);
    EXPECT_NEAR(Heard(), 0.15f, 1e-5);
    audio->StopMusic();
    EXPECT_EQ(Heard(), 0);
}

TEST_F(Volumes, AWipedSaveBringsBackTheUsualOnes) {
    auto audio = AudioManager::Instance();
    audio->PlayMusic(Clip());
    audio->SetMusicVolume(0.9f);
    audio->SetVoiceChatVolume(0);
    SaveReset::Wipe("essai");
    EXPECT_NEAR(Heard(), 0.1f, 1e-5);
    EXPECT_GT(ChatGain(), 0);
}

TEST_F(Volumes, MusicThatPlaysAlreadyGoesOn) {
    auto audio = AudioManager::Instance();
    auto* player = audio->node->Find<AudioSource>();
    const auto clip = Clip();
    audio->PlayMusic(clip);
    Heard();
    const double at = player->Time();
    audio->PlayMusic(clip);
    audio->PlayMusic(nullptr);
    EXPECT_EQ(player->Time(), at);
    audio->PlayMusic(Clip());
    EXPECT_EQ(player->Time(), 0);
}

TEST_F(Volumes, EffectsPlayAtTheirVolumeAtMost) {
    Settings::SetFloat("tovrik.volume.sfx", 7);
    auto audio = AudioManager::Instance();
    EXPECT_EQ(audio->SfxVolume(), 1);
    audio->SetSfxVolume(0.5f);
    audio->PlaySfx(Clip(), 2);
    audio->PlaySfx(nullptr);
    EXPECT_NEAR(Heard(), 0.5f, 1e-5);
    EXPECT_EQ(Settings::GetFloat("tovrik.volume.sfx"), 0.5f);
}

TEST_F(Volumes, TheChatVolumeIsAGainThatTheSpeakerLowers) {
    const struct {
        float volume;
        bool isOnSpeaker;
        float decibels;
    } cases[] = {{1, false, 13.98f}, {1, true, 9.54f}, {0.5f, false, 7.96f}, {0.5f, true, 3.52f}, {0, false, -80}};
    auto audio = AudioManager::Instance();
    float announced = -1;
    auto subscription = audio->VoiceChatVolumeChanged.On([&](float volume) { announced = volume; });
    for (const auto& c : cases) {
        HeadphoneRoute::SetSimulated(!c.isOnSpeaker);
        audio->SetVoiceChatVolume(c.volume);
        EXPECT_NEAR(ChatGain(), c.decibels, 0.01) << c.volume << c.isOnSpeaker;
        EXPECT_NEAR(*AudioMixer::GetValue("FullChatGain"), c.isOnSpeaker ? 9.54f : 13.98f, 0.01);
        EXPECT_EQ(announced, c.volume);
    }
    audio->SetVoiceChatVolume(3);
    EXPECT_EQ(audio->VoiceChatVolume(), 1);
    HeadphoneRoute::SetSimulated(false);
    EXPECT_NEAR(ChatGain(), 9.54f, 0.01);
}

TEST_F(Volumes, TheRouteIsHeadphonesSpeakerOrUnknown) {
    const struct {
        std::optional<std::vector<AudioOutput>> outputs;
        std::optional<bool> route;
        const char* name;
    } cases[] = {
        {{{{"speaker", 2}, {"headset", 3}}}, true, "ecouteurs"},
        {{{{"speaker", 2}, {"earpiece", 1}}}, false, "haut-parleur"},
        {{{{"earbuds", 8}}}, true, "ecouteurs"},
        {std::vector<AudioOutput>{}, false, "haut-parleur"},
        {{}, {}, "inconnue"},
    };
    int changes = 0;
    auto subscription = HeadphoneRoute::Changed.On([&] { ++changes; });
    for (const auto& c : cases) {
        log.Clear();
        device->outputs = c.outputs;
        HeadphoneRoute::Poll();
        HeadphoneRoute::Poll();
        EXPECT_EQ(HeadphoneRoute::Connected(), c.route);
        EXPECT_EQ(HeadphoneRoute::OnSpeaker(), c.route == false);
        EXPECT_EQ(log.Count(std::string("[Ecouteurs] Sortie audio : ") + c.name + "."), 1);
    }
    EXPECT_EQ(changes, 5);
    device->outputs = {{"headset", 3}};
    HeadphoneRoute::SetSimulated(false);
    EXPECT_TRUE(HeadphoneRoute::OnSpeaker());
    HeadphoneRoute::SetSimulated({});
    EXPECT_EQ(HeadphoneRoute::Connected(), true);

    device->askedForOutputs = [] { throw std::runtime_error("no service"); };
    HeadphoneRoute::Poll();
    EXPECT_EQ(HeadphoneRoute::Connected(), std::nullopt);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Ecouteurs] Lecture Android impossible : no service"));
}

TEST_F(Volumes, SensitivitySetsSilenceDetectionAndGain) {
    Settings::SetFloat("tovrik.micSensitivity", 1.7f);
    EXPECT_EQ(MicrophoneSensitivity::Value(), 1);
    const struct {
        float value, silence, detection, gain;
    } cases[] = {{0, 0.02f, 0.032f, 0.25f}, {0.5f, 0.00632f, 0.0101f, 1}, {1, 0.002f, 0.0032f, 4}};
    for (const auto& c : cases) {
        MicrophoneSensitivity::SetValue(c.value);
        EXPECT_NEAR(MicrophoneSensitivity::TakeSilenceRms(), c.silence, 1e-5);
        EXPECT_NEAR(MicrophoneSensitivity::VoiceDetectionThreshold(), c.detection, 2e-5);
        EXPECT_FLOAT_EQ(MicrophoneSensitivity::Gain(), c.gain);
    }
    std::vector<float> samples = {0.1f, 0.5f, -0.5f};
    MicrophoneSensitivity::ApplyGain(samples);
    EXPECT_EQ(samples, std::vector<float>({0.4f, 1, -1}));

    int changes = 0;
    auto subscription = MicrophoneSensitivity::Changed.On([&] { ++changes; });
    MicrophoneSensitivity::SetValue(2);  // 1, as before
    EXPECT_EQ(changes, 0);
    MicrophoneSensitivity::Forget();
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(MicrophoneSensitivity::Value(), 0.5f);
}

TEST_F(Volumes, EachPlayerHasAVolumeUntilTheGameEnds) {
    VoiceMix::ResetState();
    int changes = 0;
    auto subscription = VoiceMix::Changed.On([&] { ++changes; });
    VoiceMix::SetVolume("ana", 1);
    VoiceMix::SetVolume("", 0);
    VoiceMix::Forget();
    EXPECT_EQ(changes, 0);
    VoiceMix::SetVolume("ana", -3);
    VoiceMix::SetVolume("ana", 0);
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(VoiceMix::IsMuted("ana"));
    EXPECT_EQ(VoiceMix::VolumeFor("bea"), 1);
    VoiceMix::SetVolume("ana", 1);
    EXPECT_EQ(changes, 2);
    EXPECT_FALSE(VoiceMix::IsMuted("ana"));
}

TEST_F(Volumes, PushToTalkHoldsTheVoiceBackUntilItsKeyIsDown) {
    Settings::SetInt("tovrik.pushToTalk.key", 4000);
    EXPECT_EQ(PushToTalkPreference::Binding(), Key::V);
    EXPECT_TRUE(PushToTalkPreference::Held());
    int changes = 0;
    auto subscription = PushToTalkPreference::Changed.On([&] { ++changes; });
    PushToTalkPreference::SetEnabled(true);
    Keyboard::SetPresent(false);
    EXPECT_TRUE(PushToTalkPreference::Held());
    Keyboard::SetPresent(true);
    EXPECT_FALSE(PushToTalkPreference::Held());
    PushToTalkPreference::SetBinding(Key::LeftShift);
    PushToTalkPreference::SetBinding(Key::None);
    PushToTalkPreference::SetBinding(Key::LeftShift);
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(PushToTalkPreference::BindingLabel(), "LEFT SHIFT");
    Keyboard::readLabel = [](Key) { return "ö"; };
    EXPECT_EQ(PushToTalkPreference::BindingLabel(), "Ö") << "as it is written on the player's keyboard";
    Keyboard::Press(Key::LeftShift);
    EXPECT_TRUE(PushToTalkPreference::Held());
    Keyboard::ReleaseAll();

    Restart();
    EXPECT_TRUE(PushToTalkPreference::Enabled());
    EXPECT_EQ(PushToTalkPreference::Binding(), Key::LeftShift);
    PushToTalkPreference::Forget();
    EXPECT_FALSE(PushToTalkPreference::Enabled());
    EXPECT_EQ(PushToTalkPreference::Binding(), Key::V);
}

}  // namespace
}  // namespace tovrik
