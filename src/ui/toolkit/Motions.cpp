#include "ui/toolkit/Motions.h"

#include <cmath>

namespace tovrik {

void AttentionPulse::Enabled() {
    if (pulse) pulse->Kill();
    node->rect->Edit()->at.scale = rest;
    pulse = ScaleTo(node->rect, rest * (1 + settings.amplitude),
                    {.seconds = settings.seconds,
                     .ease = Ease::InOutSine,
                     .delay = settings.delay,
                     .realTime = true,
                     .loops = Endless,
                     .loop = Loop::Yoyo});
}

void AttentionPulse::Disabled() {
    if (pulse) pulse->Kill();
    node->rect->Edit()->at.scale = rest;
}

void Spinner::Frame() {
    const float turned = turnsPerSecond * 360 * float(world->realDelta);
    Turn(std::fmod(node->rect->Get().at.rotation + turned, 360.0f));
}

}  // namespace tovrik
