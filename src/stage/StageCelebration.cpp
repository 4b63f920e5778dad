#include "stage/StageCelebration.h"

#include <algorithm>

#include "core/audio/AudioManager.h"
#include "engine/base/SeededRandom.h"
#include "engine/scene/Transform.h"
#include "engine/scene/World.h"
#include "gameplay/RoundController.h"
#include "stage/FadingSound.h"
#include "stage/PlayerStage.h"

namespace tovrik {

void StageCelebration::Created() {
    if (!settings.roundController) settings.roundController = world->Find<RoundController>();
    if (!settings.stage) settings.stage = world->Find<PlayerStage>();
    source = node->Add<AudioSource>();
    AudioManager::RouteToSfx(source);
    cheer = node->Add<FadingSound>();
}

void StageCelebration::Enabled() {
    if (!settings.roundController) return;
    On(settings.roundController->Scored,
       [this](const TovrikPlayerRef& player, const PlayerRecordingRef& take, const ScoreResult& result) {
           if (!take || result.wasSilent || take->EffectiveScore() < settings.threshold) return;
           Stop(pending);
           pending = Start(Celebrate(player, take->EffectiveScore() >= settings.perfectThreshold));
       });
}

void StageCelebration::Disabled() {
    Stop(pending);
    cheer->Stop();
}

Routine<> StageCelebration::Celebrate(TovrikPlayerRef player, bool isPerfect) {
    if (settings.delaySeconds > 0) co_await Seconds(settings.delaySeconds);
    PlayConfetti(player);
    if (settings.fanfareClip) {
        const Ref<AudioManager> audio = AudioManager::Instance();
        source->PlayOneShot(settings.fanfareClip, settings.fanfareVolume * (audio ? audio->SfxVolume() : 1));
    }
    if (isPerfect) PlayPerfectCheer();
}

void StageCelebration::PlayConfetti(const TovrikPlayerRef& player) const {
    if (!settings.confetti) return;
    const StagePerformer* performer =
        settings.moveToPerformer && player && settings.stage ? settings.stage->GetPerformer(player->id) : nullptr;
    if (performer)
        settings.confetti->node->Transform().SetWorldPosition(performer->node->Transform().WorldPosition() +
                                                              Vec3::Up * settings.performerHeight);
    settings.confetti->Stop();
    settings.confetti->Play();
}

void StageCelebration::PlayPerfectCheer() const {
    const Range& pitch = settings.perfectCheerPitchRange;
    const float hold = std::max(0.0f, settings.perfectCheerSeconds);
    cheer->Play(settings.perfectCheerClip,
                {.seconds = settings.perfectCheerFadeIn + hold + settings.perfectCheerFadeOut,
                 .fadeIn = settings.perfectCheerFadeIn,
                 .fadeOut = settings.perfectCheerFadeOut,
                 .volume = settings.perfectCheerVolume,
                 .pitch = Chance::Range(pitch.least, pitch.most)});
}

}  // namespace tovrik
