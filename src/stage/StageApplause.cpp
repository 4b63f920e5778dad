#include "stage/StageApplause.h"

#include <algorithm>

#include "core/audio/AudioManager.h"
#include "core/session/GameSession.h"
#include "engine/scene/World.h"
#include "stage/PlayerStage.h"

namespace tovrik {

void StageApplause::Created() {
    if (!settings.stage) settings.stage = world->Find<PlayerStage>();
    source = node->Add<AudioSource>();
    AudioManager::RouteToSfx(source);
    source->SetClip(settings.applauseClip);
    source->SetLoop(true);
    source->SetVolume(0);
}

void StageApplause::Frame() {
    if (!settings.applauseClip || !settings.stage) return;
    const bool isWanted = settings.stage->IsEntranceRunning() ||
                          (GameSession::Exists() && GameSession::Instance()->State().Phase() == RoundPhase::Intro);
    if (!isWanted && level <= 0) return;
    const float seconds = isWanted ? settings.fadeInSeconds : settings.fadeOutSeconds;
    const float step = seconds > 0 ? static_cast<float>(world->delta) / seconds : 1;
    level = std::clamp(level + (isWanted ? step : -step), 0.0f, 1.0f);
    const Ref<AudioManager> audio = AudioManager::Instance();
    source->SetVolume(settings.volume * level * (audio ? audio->SfxVolume() : 1));
    if (level <= 0)
        source->Stop();
    else if (!source->IsPlaying())
        source->Play();
}

}  // namespace tovrik
