// The veil that covers the screen while scenes change: a shape that closes and opens, with the logo flying apart in two
// halves. Lies above everything else; pointers don't get through while it is there.
#pragma once
#include "core/Moment.h"
#include "core/scenes/SceneTransition.h"
#include "engine/interface/Image.h"
#include "engine/scene/PersistentSingleton.h"
#include "engine/sound/AudioSource.h"

namespace tovrik {

class Canvas;

class ScreenFader final : public PersistentSingleton<ScreenFader> {
public:
    static constexpr int SortingOrder = 30000;
    static constexpr const char* ShaderPath = "Shaders/TovrikTransition";
    static constexpr double TransitionSoundGap = 0.2;

    Routine<> Cover(SceneTransitionRef transition);
    Routine<> Reveal(SceneTransitionRef transition);
    Routine<> FinishCloseSound();  // ends where the closing sound falls silent, a second after its start at the latest
    void SetBlackInstantly();

    Routine<> FadeOut(float duration);  // plain fades
    Routine<> FadeIn(float duration);
    void Arm(SceneTransitionRef transition);  // redraws at once when the screen is covered

    bool IsPlaying() const { return isPlaying; }
    float Progress() const { return progress; }  // 0: covered, 1: open
    bool IsBlocking() const;                     // pointers
    // The same where there may be no veil at all: what is worth seeing waits for it to open.
    static float Openness() { return Exists() ? Instance()->progress : 1; }

    // Seconds until only silence follows, from all the samples; kept for each clip.
    static float AudibleEnd(const AudioClipRef& clip);

private:
    struct LogoHalf {
        Rect* root = nullptr;
        Rect* cut = nullptr;
        Image* logo = nullptr;
    };
    void OnSingletonAwake() override;
    Routine<> Run(SceneTransitionRef transition, float from, float to, float duration, Ease curve);
    void Apply(float value);
    void Block(bool on);
    void PlaceLogo(const SceneTransition& transition, Vec2 screen);
    LogoHalf BuildHalf(const char* name, Vec2 cutPivot);
    void PlayTransitionSound(const SceneTransition& transition, const AudioClipRef& clip, bool isClosing);

    Canvas* canvas = nullptr;
    Image* veil = nullptr;
    bool hasShader = false;
    LogoHalf upper, lower;
    AudioSource* source = nullptr;
    SceneTransitionRef current;
    float progress = 1;
    bool isPlaying = false;
    bool resumedClosing = false;  // the last cover began with the screen half covered or more
    Moment lastTransitionSound;
    double closeSoundStart = 0, closeSoundAudible = 0;
};

}  // namespace tovrik
