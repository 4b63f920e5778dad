// Changes of scene, and what is heard.
#include "audio/MicrophoneRecorder.h"
#include "audio/WaveformTexture.h"
#include "core/scenes/ScreenFader.h"
#include "engine/base/Format.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "engine/sound/AudioSource.h"
#include "gallery/Cards.h"
#include "gallery/Pages.h"

namespace tovrik {

namespace {

void CloseSlowly(Node* scene, TransitionStyle style) {
    Add<Image>(AddCanvas(scene, "Canvas"), "Back", {.tint = Rgb(0xFFC93C)}, {.at = Fill()});
    const SceneTransitionRef usual = SceneTransition::Load("Transitions/Default");
    SceneTransition slow = usual ? *usual : *SceneTransition::CreateFallback();
    slow.style = style;
    slow.angle = 20;
    slow.closeDuration = 1;
    const Ref<ScreenFader> fader = ScreenFader::Instance();
    fader->Start(fader->Cover(std::make_shared<const SceneTransition>(std::move(slow))));
}

void BuildShapeTransitionPage(Node* scene) { CloseSlowly(scene, TransitionStyle::Shape); }
void BuildWipeTransitionPage(Node* scene) { CloseSlowly(scene, TransitionStyle::Wipe); }

struct MixedSound {
    const char* title;
    const char* clip;
    AudioGroup group;
    const char* value;  // of the mixer, set for this sound alone
    float amount;
};

// The first second and a half, as the loudspeaker gets it.
AudioSamplesRef Mix(Node* scene, const MixedSound& sound) {
    AudioMixer::Reset();
    AudioMixer::SetValue(sound.value, sound.amount);
    Node* node = scene->AddChild(sound.title);
    auto* source = node->Add<AudioSource>();
    source->SetGroup(sound.group);
    source->SetClip(LoadAudioClip(sound.clip));
    source->Play();
    std::vector<float> stereo(std::size_t(AudioMixer::OutputRate()) * 3);
    AudioMixer::Render(stereo.data(), stereo.size() / 2);
    node->Destroy();
    std::vector<float> left;
    for (std::size_t i = 0; i < stereo.size(); i += 2) left.push_back(stereo[i]);
    return AudioSamples::Make(std::move(left), AudioMixer::OutputRate());
}

class MicrophoneMeter final : public Component {
    void Created() override {
        bar = Add<Image>(node, "Level", {.picture = Shapes::RoundedBox(20), .tint = Accent},
                         {.at = {.anchorMin = Align::Left, .anchorMax = Align::Left, .pivot = Align::Left}});
        text = Add<Label>(node, "Text", {.size = 26, .colour = Ink}, {.at = Strip(Align::Bottom, 50)});
        MicrophoneRecorder::Instance()->BeginMonitoring();
    }
    void Frame() override {
        const Ref<MicrophoneRecorder> recorder = MicrophoneRecorder::Instance();
        bar->rect->SetSize({40 + 340 * recorder->CurrentLevel(), 40});
        text->SetText(MicrophoneRecorder::HasMicrophone() ? Format("level {0:0.00}", recorder->CurrentLevel())
                                                          : "no microphone");
    }
    Image* bar = nullptr;
    Label* text = nullptr;
};

void BuildSoundPage(Node* scene) {
    Cards cards(scene, {600, 310});
    for (const MixedSound& sound : {
             MixedSound{"music", "Audio/MenuMusic", AudioGroup::Music, "MusicVolume", 0},
             {"music, 12 dB lower", "Audio/MenuMusic", AudioGroup::Music, "MusicVolume", -12},
             {"effect", "Audio/Cheer", AudioGroup::Sfx, "SfxVolume", 0},
             {"effect, 14 dB up: the limiter holds it", "Audio/Cheer", AudioGroup::Sfx, "SfxVolume", 14},
             {"voice", "Audio/Crap/Honk", AudioGroup::Voice, "VoiceGain", 0},
             {"voice, saturated", "Audio/Crap/Honk", AudioGroup::Voice, "VoiceSaturation", 1},
         }) {
        WaveformTexture wave(540, 230, Rgb(0xFFFFFF, 0));
        wave.DrawCenterLine(Quiet);
        wave.DrawEnvelope(Mix(scene, sound), 0, 540, Ink);
        wave.Apply();
        Add<Image>(cards.Next(sound.title), "Wave", {.picture = wave.Texture()}, {.at = Fill()});
    }
    AudioMixer::Reset();
    cards.Next("microphone")->node->Add<MicrophoneMeter>();
}

}  // namespace

std::vector<GalleryPage> EffectPages() {
    return {
        {"ShapeTransition", BuildShapeTransitionPage, 0.62},  // half closed, as the next
        {"WipeTransition", BuildWipeTransitionPage, 0.5},
        {"Sound", BuildSoundPage, 1},  // what the mixer makes of it, and the microphone's level
    };
}

}  // namespace tovrik
