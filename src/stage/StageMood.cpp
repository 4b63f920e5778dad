#include "stage/StageMood.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Transform.h"
#include "engine/scene/World.h"
#include "engine/space/Lights.h"
#include "engine/space/MeshRenderer.h"
#include "gameplay/RoundController.h"
#include "stage/Decor.h"
#include "stage/StageChoreographer.h"
#include "stage/StageLighting.h"

namespace tovrik {

void StageMood::Created() {
    lampOffset = settings.lamp->node->Transform().WorldPosition() - settings.beam->Transform().WorldPosition();
    for (MeshRenderer* renderer : settings.beam->FindAll<MeshRenderer>(In::Children)) beams.emplace_back(renderer);
    // By day there is no lamp: everything is drawn in less time. Until then it shines on a covered scene, so that both
    // ways of drawing are there when they are wanted.
    After(0.05, [this] { ShowLamp(); });
}

void StageMood::ShowLamp() {
    if (settings.lamp) settings.lamp->SetEnabled(shown > 0);
    if (settings.beam) settings.beam->SetActive(shown > 0);
}

void StageMood::LateFrame() {
    const float darkness = settings.lighting ? settings.lighting->Darkness() : 0;
    if (darkness != shown) Show(darkness);
    if (darkness > 0) FollowPerformer();
    FollowSound();
}

void StageMood::Show(float darkness) {
    const bool hasTurned = (shown > 0) != (darkness > 0);
    shown = darkness;
    if (hasTurned) ShowLamp();
    const Colour far = Decor::Mix(settings.day.far, settings.night.far, darkness);
    settings.surroundings->ambient = Decor::Mix(settings.dayAmbient, settings.nightAmbient, darkness);
    settings.surroundings->background = far;
    settings.wall->SetTint(Decor::Mix(settings.day.near, settings.night.near, darkness));
    settings.wall->SetValue("Far", {far.r, far.g, far.b, 1});
    settings.lamp->intensity = settings.lampIntensity * darkness;
    for (const Ref<MeshRenderer>& beam : beams)
        if (beam) beam->Override("Colour", Colour{1, 1, 1, darkness});
}

void StageMood::FollowPerformer() {
    const StagePerformer* performer = settings.choreographer ? settings.choreographer->Current() : nullptr;
    Node* lit = performer ? performer->node : settings.microphone.Get();
    if (!lit || !settings.beam) return;
    Transform& beam = settings.beam->Transform();
    Vec3 target = lit->Transform().WorldPosition();
    target.y = beam.WorldPosition().y;
    const float part = 1 - std::exp(-9 * static_cast<float>(world->delta));
    beam.SetWorldPosition(Lerp(beam.WorldPosition(), target, part));
    settings.lamp->node->Transform().SetWorldPosition(beam.WorldPosition() + lampOffset);
}

// The wall's rings are clear while something is heard.
void StageMood::FollowSound() {
    const float target = settings.roundController && settings.roundController->IsSoundPlaying() ? 1 : 0.4f;
    const float step = static_cast<float>(world->delta) * 3;
    loudness = std::clamp(target, loudness - step, loudness + step);
    if (loudness == shownLoudness) return;
    shownLoudness = loudness;
    settings.wall->SetValue("Loud", {loudness, 0, 0, 0});
}

}  // namespace tovrik
