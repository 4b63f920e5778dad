#include "stage/StageRibbon.h"

#include <algorithm>

#include "core/session/GameSession.h"
#include "engine/scene/Transform.h"
#include "engine/scene/World.h"

namespace tovrik {

bool StageRibbon::VersusNow() { return GameSession::Exists() && GameSession::Instance()->State().IsVersus(); }

void StageRibbon::Created() {
    SetProgress(0);
    SetVisible(false);
}

void StageRibbon::TakeRest() {
    if (restTaken || (!settings.red && !settings.blue)) return;
    restTaken = true;
    if (settings.red) redRest = settings.red->Transform().Scale();
    if (settings.blue) blueRest = settings.blue->Transform().Scale();
}

void StageRibbon::SetVisible(bool isVisible) {
    for (Node* part : {settings.red.Get(), settings.blue.Get(), settings.rollHead.Get()})
        if (part) part->SetActive(isVisible);
}

void StageRibbon::SetProgress(float part) {
    TakeRest();
    part = std::clamp(part, 0.0f, 1.0f);
    if (settings.red) settings.red->Transform().SetScale({redRest.x, redRest.y, redRest.z * part});
    if (settings.blue) settings.blue->Transform().SetScale({blueRest.x, blueRest.y, blueRest.z * part});
    if (!settings.rollHead) return;
    Transform& roll = settings.rollHead->Transform();
    Vec3 place = roll.Position();
    place.z = part * (settings.red ? redRest : blueRest).z;
    roll.SetPosition(place);
    if (settings.rollTurns <= 0) return;
    const Vec3 turn = roll.Rotation().ToEuler();
    roll.SetRotation(Quaternion::Euler({part * settings.rollTurns * 360, turn.y, turn.z}));
}

void StageRibbon::Show(bool versus) {
    Stop(unrolling);
    SetVisible(versus);
    if (versus) unrolling = Start(Unroll());
}

Routine<> StageRibbon::Unroll() {
    SetProgress(0);
    if (settings.startDelay > 0) co_await Seconds(settings.startDelay);
    const float length = std::max(0.01f, settings.unrollSeconds);
    for (float time = 0; time < length; co_await NextFrame()) {
        const float part = std::clamp(time / length, 0.0f, 1.0f);
        SetProgress(part * part * (3 - 2 * part));
        time += static_cast<float>(world->delta);
    }
    SetProgress(1);
}

}  // namespace tovrik
