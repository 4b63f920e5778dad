// Confetti and a fanfare for a great take, and the crowd's cheer for a perfect one.
#pragma once
#include "engine/scene/Component.h"
#include "engine/sound/AudioClip.h"
#include "engine/space/ParticleSystem.h"
#include "gameplay/TovrikPlayer.h"

namespace tovrik {

class AudioSource;
class FadingSound;
class PlayerStage;
class RoundController;

struct StageCelebrationSettings {
    int threshold = 90;  // the lowest score that celebrates
    float delaySeconds = 0.8f;
    Ref<ParticleSystem> confetti{};
    bool moveToPerformer = true;
    float performerHeight = 2.5f;  // metres, of the confetti above the performer
    AudioClipRef fanfareClip{};
    float fanfareVolume = 0.9f;
    AudioClipRef perfectCheerClip{};
    int perfectThreshold = 100;
    float perfectCheerVolume = 0.7f, perfectCheerSeconds = 2.5f;  // the time at its loudest
    float perfectCheerFadeIn = 0.15f, perfectCheerFadeOut = 1;
    Range perfectCheerPitchRange{0.9f, 1.12f};
    Ref<RoundController> roundController{};
    Ref<PlayerStage> stage{};  // both: none: the scene's
};

class StageCelebration final : public Component {
public:
    explicit StageCelebration(StageCelebrationSettings s = {}) : settings(std::move(s)) {}

private:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    Routine<> Celebrate(TovrikPlayerRef player, bool isPerfect);
    void PlayConfetti(const TovrikPlayerRef& player) const;
    void PlayPerfectCheer() const;

    StageCelebrationSettings settings;
    AudioSource* source = nullptr;
    FadingSound* cheer = nullptr;
    Ref<Task> pending;
};

}  // namespace tovrik
