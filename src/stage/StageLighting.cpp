#include "stage/StageLighting.h"

#include <algorithm>

#include "engine/scene/World.h"
#include "engine/space/Lights.h"
#include "gameplay/RoundController.h"

namespace tovrik {

void StageLighting::Created() {
    if (!settings.roundController) settings.roundController = world->Find<RoundController>();
    if (!settings.keyLight) settings.keyLight = DirectionalLight::FirstEnabled();
}

void StageLighting::Enabled() {
    RoundController* round = settings.roundController;
    if (!round) return;
    On(round->PlaybackStarted, [this] { Dim(); });
    On(round->Scored, [this] { Restore(); });
    On(round->PhaseChanged, [this](RoundPhase phase) {
        if (phase != RoundPhase::Playback) Restore();
    });
}

void StageLighting::Disabled() {
    Stop(fade);
    if (captured && settings.keyLight) settings.keyLight->intensity = fullIntensity;
}

float StageLighting::Darkness() const {
    const float range = fullIntensity - settings.dimIntensity;
    if (!captured || !settings.keyLight || range == 0) return 0;
    return std::clamp((fullIntensity - settings.keyLight->intensity) / range, 0.0f, 1.0f);
}

void StageLighting::Dim() {
    if (!settings.keyLight) return;
    if (!std::exchange(captured, true)) fullIntensity = settings.keyLight->intensity;
    StartFade(settings.dimIntensity, settings.dimSeconds, 0);
}

void StageLighting::Restore() {
    if (settings.keyLight && captured) StartFade(fullIntensity, settings.restoreSeconds, settings.restoreDelaySeconds);
}

void StageLighting::StartFade(float intensity, float seconds, float delay) {
    Stop(fade);
    if (seconds <= 0 && delay <= 0)
        settings.keyLight->intensity = intensity;
    else
        fade = Start(FadeTo(intensity, seconds, delay));
}

Routine<> StageLighting::FadeTo(float intensity, float seconds, float delay) {
    if (delay > 0) co_await Seconds(delay);
    const float start = settings.keyLight ? settings.keyLight->intensity : 0;
    for (float elapsed = 0; elapsed < seconds; co_await NextFrame()) {
        if (!settings.keyLight) co_return;
        elapsed += static_cast<float>(world->delta);
        settings.keyLight->intensity = start + (intensity - start) * std::clamp(elapsed / seconds, 0.0f, 1.0f);
    }
    if (settings.keyLight) settings.keyLight->intensity = intensity;
}

}  // namespace tovrik
